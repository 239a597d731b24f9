#include "content/models/landmarks/LandmarkModels.h"

#include <array>

// Old landers, and the stake that stands beside a site once players have surveyed it.

namespace {

void Finish(Model& model) {
    model.onFloor = true;
    for (ModelPart& part : model.parts) part.fewTriangles = true;
}

/// An engine's bell, with its mouth at y = 0.
MeshData Bell(float radius, float height) {
    return Lathe(Contour::Profile({{0, height * 0.8f},
                                   {radius * 0.25f, height * 0.8f},
                                   {radius * 0.69f, height * 0.4f, height},
                                   {radius * 0.94f, 0.01f},
                                   {radius, 0, 0.004f},
                                   {radius * 0.75f, height * 0.4f, height},
                                   {radius * 0.3f, height * 0.85f, 0.05f},
                                   {radius * 0.36f, height}}));
}

/// The lower half of a lander that carried two people: the upper half took them home.
void MakeDescentStage(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& body = model.Root();
    constexpr float Low = 1.15f, High = 2.75f;
    body.Add(material::Foil, Wrapped(Extrude(Polygon(8, 1.95f, 0.06f), High - Low, 0.05f)),
             At(0, Low, 0) * Turned(Up, 22.5f));
    body.Add(material::Dark, Extrude(Polygon(8, 1.99f, 0.06f), 0.12f, 0.02f),
             At(0, High - 0.2f, 0) * Turned(Up, 22.5f));
    body.Add(material::Metal, Extrude(Polygon(8, 1.5f, 0.05f), 0.05f, 0.015f),
             At(0, High, 0) * Turned(Up, 22.5f));
    body.Add(material::Dark, Drum(0.62f, 0.03f, 0.01f),
             At(0, High + 0.045f, 0)); // burnt by the upper half's engine
    Around(4, 45, [&](const Mat4& at) {
        body.Add(material::Dark, Upright(Contour::Rectangle({1.15f, 1.1f}, 0.05f), 0.03f, 0.01f),
                 at * At(0, (Low + High) / 2 - 0.05f, 1.8f));
        body.Add(material::Metal, Drum(0.07f, 0.16f, 0.01f), at * At(0, High + 0.04f, 1.2f));
    });
    body.Add(material::Metal, Bell(0.74f, 0.95f), At(0, 0.32f, 0));
    for (int i = 0; i < 4; i++) {
        Vec3 hip = AxisTurn(Up, 90 * float(i)) * Vec3(0, High - 0.35f, 1.75f);
        AddLeg(body, hip, 3.45f, 0.46f);
    }
    Around(4, 0, [&](const Mat4& at) { // boxes on the body's sides
        body.Add(material::Foil, Wrapped(Box({0.9f, 0.55f, 0.3f}, 0.05f)),
                 at * Turned(Up, 45) * At(0, Low + 0.4f, 1.93f));
        body.Add(material::Metal, Box({0.34f, 0.5f, 0.08f}, 0.02f), at * At(0.5f, Low + 0.42f, 1.84f));
        body.Add(material::White, Box({0.2f, 0.28f, 0.1f}, 0.02f), at * At(-0.52f, Low + 0.95f, 1.84f));
    });
    // The ladder, and its plaque.
    Vec3 top(0, High - 0.45f, 2.02f), bottom(0, 0.85f, 3.2f);
    for (float x : {-0.2f, 0.2f})
        AddStrut(body, material::Metal, top + Vec3(x, 0, 0), bottom + Vec3(x, 0, 0), 0.018f);
    for (int rung = 0; rung < 8; rung++) {
        Vec3 at = Lerp(top, bottom, float(rung) / 7);
        AddStrut(body, material::Metal, at - Vec3(0.2f, 0, 0), at + Vec3(0.2f, 0, 0), 0.014f);
    }
    body.Add(material::White, Box({0.3f, 0.22f, 0.01f}, 0.004f), At(0, 1.75f, 2.55f) * Turned(Right, -37));
    // A box that the crew left behind.
    body.Add(material::White, Box({0.5f, 0.4f, 0.4f}, 0.03f), At(1.15f, 0.2f, 2.3f) * Turned(Up, 25));
    body.SolidBox({0, (Low + High) / 2, 0}, {3.3f, High - Low, 3.3f});
    body.SolidBox({0, 0.6f, 0}, {1.3f, 1.2f, 1.3f});
    for (Vec3 foot : {Vec3(0, 0, 1), Vec3(0, 0, -1), Vec3(1, 0, 0), Vec3(-1, 0, 0)})
        body.SolidBox(foot * 3.1f + Vec3(0, 0.5f, 0), Vec3(0.7f, 1, 0.7f));
    Finish(model);
}

/// Three legs and a mast with a solar panel and a flat antenna.
void MakeTripod(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    std::array<Vec3, 3> low, high;
    for (size_t i = 0; i < 3; i++) {
        Quat turn = AxisTurn(Up, 120 * float(i));
        low[i] = turn * Vec3(0, 0.55f, 0.85f);
        high[i] = turn * Vec3(0, 1.25f, 0.3f);
        AddLeg(body, turn * Vec3(0, 0.95f, 0.62f), 1.8f, 0.26f);
    }
    for (size_t i = 0; i < 3; i++) {
        AddStrut(body, material::White, low[i], low[(i + 1) % 3], 0.025f);
        AddStrut(body, material::White, low[i], high[i], 0.025f);
        AddStrut(body, material::White, low[(i + 1) % 3], high[i], 0.018f);
        Vec3 between = (low[i] + low[(i + 1) % 3]) * 0.5f;
        body.Add(material::Foil, Ball(0.2f), At(between * 0.85f + Vec3(0, 0.02f, 0)));
    }
    body.Add(material::White, Box({0.5f, 0.46f, 0.36f}, 0.03f), At(0.5f, 0.95f, 0.12f) * Turned(Up, 30));
    body.Add(material::White, Box({0.42f, 0.5f, 0.36f}, 0.03f), At(-0.5f, 0.95f, -0.1f) * Turned(Up, -20));
    body.Add(material::Metal, Bell(0.2f, 0.3f), At(0, 0.25f, 0));
    AddStrut(body, material::White, {0, 0.6f, 0}, {0, 2.45f, 0}, 0.035f);
    AddCells(body, {1.1f, 1.0f}, At(0.12f, 2.62f, 0.3f) * Turned(Right, 38));
    body.Add(material::White, Box({0.95f, 0.03f, 0.95f}, 0.01f),
             At(-0.1f, 2.5f, -0.62f) * Turned(Right, -30));
    // The camera, and the scoop that dug trenches.
    body.Add(material::White, Drum(0.09f, 0.5f, 0.02f), At(0.1f, 1.15f, 0.62f));
    body.Add(material::Dark, Box({0.1f, 0.1f, 0.06f}, 0.01f), At(0.1f, 1.56f, 0.7f));
    AddStrut(body, material::Metal, {-0.35f, 0.75f, 0.55f}, {-0.75f, 0.3f, 1.25f}, 0.014f);
    body.Add(material::Metal, Box({0.09f, 0.07f, 0.16f}, 0.01f), At(-0.78f, 0.24f, 1.32f) * Turned(Up, -30));
    body.SolidBox({0, 0.9f, 0}, {1.5f, 1.2f, 1.5f});
    body.SolidBox({0, 2, 0}, {0.2f, 1.2f, 0.2f});
    Finish(model);
}

/// A ball that opened like a flower.
void MakePetals(Model& model) {
    Coarse coarse(0.003f);
    ModelPart& body = model.Root();
    constexpr float R = 0.42f;
    body.Add(material::Metal, Ball(R), At(0, 0.4f, 0));
    body.Add(material::Dark, Ring(R + 0.004f, 0.02f), At(0, 0.4f, 0));
    body.Add(material::White, Drum(0.12f, 0.2f, 0.03f), At(0, 0.78f, 0));
    body.Add(material::Glass, Drum(0.1f, 0.07f, 0.01f), At(0, 0.97f, 0));
    body.Add(material::White, Drum(0.12f, 0.03f, 0.01f), At(0, 1.04f, 0));
    Around(4, 0, [&](const Mat4& at) {
        std::array outline{Contour::Corner{-0.2f, 0, 0.04f}, Contour::Corner{0.2f, 0, 0.04f},
                           Contour::Corner{0.3f, 0.34f, 0.12f}, Contour::Corner{0, 0.62f, 0.16f},
                           Contour::Corner{-0.3f, 0.34f, 0.12f}};
        MeshData petal = Extrude(Contour::Outline(outline), 0.025f, 0.008f);
        body.Add(material::Foil, petal, at * At(0, 0.3f, 0.4f) * Turned(Right, 18));
    });
    Around(4, 45, [&](const Mat4& at) {
        body.Add(material::Metal,
                 Tube(Flowing({{0, 0.66f, 0.26f}, {0, 1.1f, 0.5f}, {0, 1.4f, 0.85f}}), 0.008f), at);
    });
    body.SolidBox({0, 0.5f, 0}, {0.8f, 1, 0.8f});
    Finish(model);
}

/// Tanks in a ring on four legs, and the drill that collected the dust.
void MakeSampleStage(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    Around(4, 45, [&](const Mat4& at) {
        body.Add(material::Foil, Ball(0.44f), at * At(0, 1.05f, 0.78f));
        body.Add(material::White, Drum(0.3f, 0.9f, 0.08f),
                 at * Turned(Up, 45) * At(-0.45f, 1.05f, 0.62f) * Turned(Forward, -90));
    });
    body.Add(material::Dark, Drum(0.85f, 0.1f, 0.03f), At(0, 1.42f, 0));
    body.Add(material::Metal, Ring(0.62f, 0.04f), At(0, 1.55f, 0)); // the upper half took off from here
    body.Add(material::Metal, Bell(0.3f, 0.5f), At(0, 0.28f, 0));
    for (int i = 0; i < 4; i++)
        AddLeg(body, AxisTurn(Up, 90 * float(i)) * Vec3(0, 1.15f, 0.95f), 1.85f, 0.3f);
    Vec3 shoulder(0.75f, 1.5f, 0.35f), hand(1.2f, 0.55f, 1.1f);
    AddStrut(body, material::White, shoulder, hand, 0.035f);
    body.Add(material::Orange, Drum(0.07f, 0.55f, 0.02f), At(hand - Vec3(0, 0.42f, 0)));
    AddStrut(body, material::Metal, hand - Vec3(0, 0.4f, 0), hand - Vec3(0, 0.6f, 0), 0.016f);
    AddStrut(body, material::Metal, {-0.5f, 1.5f, -0.3f}, {-0.62f, 2.3f, -0.4f}, 0.01f);
    body.SolidBox({0, 0.95f, 0}, {2, 1.3f, 2});
    Finish(model);
}

/// A golden box with wings of solar cells and a ramp for its rover.
void MakeBoxLander(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    body.Add(material::Foil, Wrapped(Extrude(Contour::Rectangle({1.6f, 1.5f}, 0.1f), 0.85f, 0.04f)),
             At(0, 0.75f, 0));
    body.Add(material::Hull, Extrude(Contour::Rectangle({1.66f, 1.56f}, 0.12f), 0.06f, 0.02f),
             At(0, 1.6f, 0));
    body.Add(material::Metal, Bell(0.28f, 0.4f), At(0, 0.36f, 0));
    for (int i = 0; i < 4; i++)
        AddLeg(body, AxisTurn(Up, 45 + 90 * float(i)) * Vec3(0, 1.05f, 1.0f), 1.75f, 0.28f);
    for (float side : {-1.0f, 1.0f})
        AddCells(body, {0.75f, 1.3f}, At(side * 1.16f, 1.5f, 0) * Turned(Forward, side * 22));
    for (float x : {-0.2f, 0.2f}) {
        AddStrut(body, material::Metal, {x, 0.85f, 0.76f}, {x, 0.06f, 1.95f}, 0.025f);
        body.Add(material::Dark, Box({0.14f, 0.02f, 1.42f}, 0.004f),
                 At(x, 0.47f, 1.36f) * Turned(Right, 33.5f));
    }
    AddAntenna(body, 0.3f, At(0.35f, 1.72f, -0.35f) * Turned(Right, -30));
    body.Add(material::White, Drum(0.05f, 0.5f, 0.01f), At(-0.5f, 1.65f, 0.45f));
    body.Add(material::White, Box({0.22f, 0.12f, 0.14f}, 0.02f), At(-0.5f, 2.17f, 0.47f));
    for (float x : {-0.56f, -0.44f})
        body.Add(material::Dark, Drum(0.03f, 0.02f, 0.004f), At(x, 2.17f, 0.54f) * Turned(Right, 90));
    body.SolidBox({0, 1.2f, 0}, {1.7f, 0.9f, 1.6f});
    body.SolidBox({0, 0.4f, 0}, {0.7f, 0.8f, 0.7f});
    Finish(model);
}

/// A lander that came down exactly where it should, and then fell on its nose.
void MakeNoseLander(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    Mat4 lying = At(0, 0.78f, 0) * Turned(Right, 97) * Turned(Forward, 8);
    body.Add(material::Foil, Wrapped(Extrude(Polygon(8, 0.78f, 0.08f), 1.5f, 0.06f)),
             lying * At(0, -0.75f, 0) * Turned(Up, 22.5f));
    body.Add(material::Hull, Extrude(Polygon(8, 0.8f, 0.08f), 0.1f, 0.02f),
             lying * At(0, -0.1f, 0) * Turned(Up, 22.5f));
    for (float side : {-0.28f, 0.28f})
        body.Add(material::Metal, Bell(0.17f, 0.3f), lying * At(side, -1.04f, 0));
    AddCells(body, {0.56f, 1.1f}, At(0, 1.54f, 0) * Turned(Right, 7) * Turned(Forward, 8));
    for (float x : {-0.5f, 0.5f}) {
        body.Add(material::Metal, Ball(0.13f), lying * At(x, -0.82f, 0.45f));
        body.Add(material::Metal, Ball(0.13f), lying * At(x, -0.82f, -0.45f));
    }
    body.Add(material::White, Ball(0.14f), At(1.15f, 0.12f, 0.75f)); // a small rover that hopped out
    body.Add(material::Metal, Ring(0.14f, 0.012f), At(1.15f, 0.12f, 0.75f) * Turned(Forward, 80));
    body.SolidBox({0, 0.75f, 0}, {1.5f, 1.5f, 1.5f});
    Finish(model);
}

/// What is left of landers that came down too fast.
void MakeWreck(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    MeshData hull = Ball(0.75f);
    Deform(hull, [](Vec3 p) { // flattened, with a large dent
        float dent = std::max(0.0f, Dot(p, Normalize(Vec3(0.5f, 0.6f, 0.6f))) - 0.42f);
        return Vec3(p.x, p.y * 0.82f, p.z) - Normalize(Vec3(0.5f, 0.6f, 0.6f)) * dent * 1.2f;
    });
    body.Add(material::Metal, hull, At(0, 0.22f, 0) * Turned(Forward, 14));
    body.Add(material::Dark, Ring(0.74f, 0.03f), At(0, 0.24f, 0) * Turned(Forward, 14));
    Around(5, 20, [&](const Mat4& at) {
        body.Add(material::Metal,
                 Tube(Flowing({{0, 0.55f, 0.5f}, {0.1f, 0.95f, 0.8f}, {0.3f, 1.0f, 1.25f}}), 0.012f), at);
    });
    AddCells(body, {0.9f, 0.6f}, At(1.35f, 0.2f, 0.5f) * Turned(Up, 35) * Turned(Forward, -28));
    AddCells(body, {0.7f, 0.5f}, At(-0.9f, 0.06f, -1.35f) * Turned(Up, -20) * Turned(Right, 9));
    struct Piece {
        Vec3 at, size;
        float turn, lean;
        const char* paint;
    };
    for (auto& [at, size, turn, lean, paint] :
         {Piece{{-1.3f, 0.08f, 0.7f}, {0.5f, 0.32f, 0.4f}, 25, 24, material::Foil},
          Piece{{-0.7f, 0.04f, 1.5f}, {0.3f, 0.2f, 0.26f}, 70, -15, material::White},
          Piece{{0.7f, 0.05f, -1.4f}, {0.42f, 0.24f, 0.3f}, -35, 30, material::Foil},
          Piece{{1.6f, 0.02f, -0.7f}, {0.24f, 0.12f, 0.3f}, 10, 12, material::Dark},
          Piece{{0.25f, 0.02f, 1.9f}, {0.2f, 0.1f, 0.16f}, 50, -20, material::Metal},
          Piece{{-1.85f, 0.02f, -0.4f}, {0.26f, 0.14f, 0.2f}, -60, 18, material::Metal}})
        body.Add(paint, Box(size, 0.02f), At(at) * Turned(Up, turn) * Turned(Forward, lean));
    body.SolidBox({0, 0.4f, 0}, {1.2f, 0.9f, 1.2f});
    Finish(model);
}

void MakeStake(Model& model) {
    Coarse coarse(0.002f);
    ModelPart& body = model.Root();
    body.Add(material::White, Drum(0.032f, 1.22f, 0.006f));
    for (float band : {0.55f, 0.8f, 1.05f})
        body.Add(material::Orange, Drum(0.035f, 0.09f, 0.005f), At(0, band, 0));
    Contour sign = Contour::Rectangle({0.2f, 0.13f}, 0.025f);
    body.Add(material::Foot, Upright(sign, 0.012f, 0.004f), At(0, 0.97f, 0.034f));
    body.Add(material::Foot, Upright(sign, 0, 0), At(0, 0.97f, 0.034f) * Turned(Up, 180));
    body.Add(material::Screen, Upright(Contour::Rectangle({0.16f, 0.09f}, 0.015f), 0.016f, 0.003f),
             At(0, 0.97f, 0.034f));
    body.Add(material::Dark, Drum(0.042f, 0.03f, 0.006f), At(0, 1.2f, 0));
    body.Add(material::Lamp, Drum(0.034f, 0.05f, 0.015f), At(0, 1.23f, 0));
    body.Add(material::Dark, Drum(0.042f, 0.02f, 0.006f), At(0, 1.28f, 0));
    body.fewTriangles = true;
    OnePaint(body);
}

} // namespace

void RegisterLanders() {
    RegisterSite("descent_stage", MakeDescentStage);
    RegisterSite("tripod", MakeTripod);
    RegisterSite("petals", MakePetals);
    RegisterSite("sample_stage", MakeSampleStage);
    RegisterSite("box_lander", MakeBoxLander);
    RegisterSite("nose_lander", MakeNoseLander);
    RegisterSite("wreck", MakeWreck);
    RegisterModel("Vael/Landmarks/Sites/survey_stake", "models/landmarks", MakeStake);
}
