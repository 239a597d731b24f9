#include "content/models/landmarks/LandmarkModels.h"

#include <array>

// Old rovers, which stand at survey sites.

namespace {

void Finish(Model& model) {
    model.onFloor = true;
    for (ModelPart& part : model.parts) part.fewTriangles = true;
}

/// A buggy with two seats, four metal wheels and a dish antenna on a pole.
void MakeBuggy(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    for (float x : {-0.85f, 0.85f}) {
        for (float z : {-1.1f, 1.1f}) {
            AddWheel(body, material::Metal, {x, 0.41f, z}, 0.41f, 0.23f);
            bool lost = x > 0 && z < 0; // the crew lost this fender and replaced it with maps
            std::vector<Vec3> arch;
            for (int i = 0; i <= 8; i++) {
                float turn = (lost ? 0.9f : 0.35f) + float(i) * (lost ? 0.12f : 0.28f);
                arch.push_back({x, 0.41f + 0.5f * std::sin(turn), z - 0.5f * std::cos(turn)});
            }
            body.Add(lost ? material::White : material::Orange,
                     Sweep(Contour::Rectangle({0.012f, 0.3f}, 0.003f), arch, 0, Right));
        }
        AddStrut(body, material::Metal, {x * 0.5f, 0.5f, -1.35f}, {x * 0.5f, 0.5f, 1.35f}, 0.035f);
        // A seat of webbing.
        body.Add(material::Metal, Box({0.52f, 0.03f, 0.5f}, 0.01f), At(x * 0.47f, 0.82f, -0.1f));
        body.Add(material::Cloth, Box({0.48f, 0.05f, 0.46f}, 0.02f), At(x * 0.47f, 0.85f, -0.1f));
        body.Add(material::Cloth, Box({0.48f, 0.55f, 0.05f}, 0.02f),
                 At(x * 0.47f, 1.13f, -0.4f) * Turned(Right, -12));
        AddStrut(body, material::Metal, {x * 0.47f, 0.5f, -0.1f}, {x * 0.47f, 0.82f, -0.1f}, 0.03f);
    }
    for (float z : {-1.1f, 1.1f}) AddStrut(body, material::Metal, {-0.8f, 0.42f, z}, {0.8f, 0.42f, z}, 0.03f);
    body.Add(material::Dark, Box({1.0f, 0.05f, 2.5f}, 0.015f), At(0, 0.5f, 0));
    body.Add(material::Foil, Box({0.85f, 0.28f, 0.5f}, 0.04f), At(0, 0.67f, 1.15f));
    body.Add(material::White, Box({0.6f, 0.5f, 0.5f}, 0.04f), At(0, 0.8f, -1.0f));
    body.Add(material::White, Box({0.3f, 0.3f, 0.12f}, 0.02f),
             At(0, 1.0f, 0.45f) * Turned(Right, 20)); // console
    AddStrut(body, material::Dark, {0, 0.6f, 0.3f}, {0, 0.98f, 0.25f}, 0.022f);
    AddStrut(body, material::Dark, {0, 0.98f, 0.18f}, {0, 0.98f, 0.34f}, 0.03f);
    AddStrut(body, material::Metal, {-0.38f, 0.7f, 1.2f}, {-0.38f, 1.9f, 1.2f}, 0.018f);
    AddAntenna(body, 0.48f, At(-0.38f, 1.9f, 1.2f) * Turned(Right, -24));
    body.Add(material::Dark, Box({0.16f, 0.14f, 0.26f}, 0.02f), At(0.36f, 1.05f, 1.25f)); // camera
    AddStrut(body, material::Metal, {0.36f, 0.7f, 1.2f}, {0.36f, 1.0f, 1.2f}, 0.014f);
    body.SolidBox({0, 0.5f, 0}, {1.9f, 0.9f, 3});
    Finish(model);
}

/// A tub on eight wheels; its lid of solar cells opened by day.
void MakeTubRover(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    for (float x : {-0.72f, 0.72f}) {
        for (int i = 0; i < 4; i++)
            AddWheel(body, material::Metal, {x, 0.255f, -0.84f + 0.56f * float(i)}, 0.255f, 0.2f);
        AddStrut(body, material::Dark, {x * 0.75f, 0.42f, -0.9f}, {x * 0.75f, 0.42f, 0.9f}, 0.04f);
    }
    body.Add(material::Dark, Box({1.0f, 0.08f, 1.7f}, 0.03f), At(0, 0.42f, 0));
    body.Add(
        material::Hull,
        Lathe(Contour::Profile(
            {{0, 0.45f}, {0.5f, 0.45f, 0.1f}, {0.86f, 1.05f, 0.1f}, {0.9f, 1.14f, 0.02f}, {0.84f, 1.16f}})));
    body.Add(material::Metal, Drum(0.85f, 0.03f, 0.01f), At(0, 1.12f, 0));
    body.Add(material::Dark, Ring(0.88f, 0.025f), At(0, 1.12f, 0));
    Mat4 lid = At(0, 1.17f, -0.86f) * Turned(Right, -62) * At(0, 0.05f, 0.86f);
    body.Add(material::Hull, Drum(0.88f, 0.09f, 0.035f), lid * At(0, 0.0f, 0));
    for (int ring = 0; ring < 3; ring++) {
        int count = 6 * ring + 1;
        for (int i = 0; i < count; i++)
            body.Add(material::Solar, Box({0.23f, 0.02f, 0.23f}, 0.004f),
                     lid * Turned(Up, 360 * float(i) / float(count)) * At(0, -0.008f, 0.28f * float(ring)));
    }
    for (float x : {-0.2f, 0.2f}) { // cameras
        body.Add(material::Metal, Drum(0.075f, 0.16f, 0.01f), At(x, 0.92f, 0.78f) * Turned(Right, 78));
        body.Add(material::Glass, Drum(0.06f, 0.02f, 0.006f), At(x, 0.955f, 0.94f) * Turned(Right, 78));
    }
    AddStrut(body, material::Metal, {0.45f, 0.95f, 0.62f}, {0.5f, 1.55f, 0.8f}, 0.012f);
    body.Add(material::Foil, Lathe(Contour::Profile({{0.02f, 0}, {0.06f, 0.24f}, {0.02f, 0.3f}})),
             At(0.5f, 1.55f, 0.8f) * Turned(Right, 12));
    body.Add(material::White, Box({0.3f, 0.1f, 0.12f}, 0.01f),
             At(-0.42f, 1.08f, 0.72f) * Turned(Up, -30)); // a mirror for lasers from the Earth
    body.SolidBox({0, 0.6f, 0}, {1.7f, 1.2f, 1.9f});
    Finish(model);
}

/// Six wheels, a golden body, two wings of solar cells, and a mast with two cameras.
void MakePanelRover(Model& model) {
    Coarse coarse(0.003f);
    ModelPart& body = model.Root();
    for (float x : {-0.55f, 0.55f}) {
        for (float z : {-0.6f, 0.0f, 0.6f}) AddWheel(body, material::Metal, {x, 0.16f, z}, 0.16f, 0.15f);
        AddStrut(body, material::Dark, {x * 0.8f, 0.4f, 0.25f}, {x * 0.8f, 0.18f, 0.6f}, 0.02f);
        AddStrut(body, material::Dark, {x * 0.8f, 0.4f, 0.25f}, {x * 0.8f, 0.28f, -0.3f}, 0.02f);
        AddStrut(body, material::Dark, {x * 0.8f, 0.18f, 0}, {x * 0.8f, 0.28f, -0.3f}, 0.02f);
        AddStrut(body, material::Dark, {x * 0.8f, 0.18f, -0.6f}, {x * 0.8f, 0.28f, -0.3f}, 0.02f);
        AddCells(body, {0.62f, 0.9f}, At(x * 1.5f, 0.93f, -0.05f) * Turned(Forward, x > 0 ? 16 : -16));
    }
    body.Add(material::Foil, Wrapped(Extrude(Contour::Rectangle({0.82f, 1.1f}, 0.07f), 0.46f, 0.04f)),
             At(0, 0.34f, 0));
    body.Add(material::Hull, Extrude(Contour::Rectangle({0.86f, 1.14f}, 0.08f), 0.04f, 0.012f),
             At(0, 0.8f, 0));
    AddStrut(body, material::White, {0, 0.8f, 0.38f}, {0, 1.42f, 0.38f}, 0.03f);
    body.Add(material::White, Box({0.36f, 0.13f, 0.14f}, 0.03f), At(0, 1.47f, 0.4f));
    for (float x : {-0.11f, 0.11f})
        body.Add(material::Glass, Drum(0.04f, 0.03f, 0.006f), At(x, 1.47f, 0.46f) * Turned(Right, 90));
    AddAntenna(body, 0.17f, At(0.05f, 1.54f, 0.38f) * Turned(Right, -20));
    body.SolidBox({0, 0.5f, 0}, {1.3f, 0.8f, 1.4f});
    Finish(model);
}

} // namespace

void RegisterRovers() {
    RegisterSite("buggy", MakeBuggy);
    RegisterSite("tub_rover", MakeTubRover);
    RegisterSite("panel_rover", MakePanelRover);
}
