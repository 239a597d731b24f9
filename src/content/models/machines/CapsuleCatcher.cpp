#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/capsules/catcher/VaelCapsuleCatcher.h"

// A tower whose hatches open for a capsule from the sky. The capsule then leaves at −z, through a curtain.

namespace {

// Height of the hatches, half the tower's width, and how far the tower stands behind the model's middle.
constexpr float HatchY = 4.34f, Half = 1.3f, TowerZ = 0.3f;
constexpr float Shaft = 0.78f; // radius of the lift's shaft

/// Two panels, the upper one with a window through which players see the lift.
void AddBack(ModelPart& body) {
    constexpr float Face = 1.38f, Depth = 0.12f;
    auto panel = [&](float low, float high, std::span<const Contour> holes = {},
                     std::span<const Contour> behind = {}) {
        Contour outline = Contour::Rectangle({1.66f, high - low}, 0.09f);
        Mat4 at = At(0, (low + high) / 2, Face);
        body.Add(material::Hull, Rimmed(Upright(outline, Depth, 0.035f, holes), 0.2f), at);
        body.Add(material::Hull, Upright(outline, 0, 0, behind), at * Turned(Up, 180)); // seen past the lift
        body.Add(material::Dark, Plain({-0.8f, low + 0.03f, Face - 0.03f}, {0.8f, low + 0.06f, Face}));
    };
    panel(0.94f, 1.72f);
    Contour window = Contour::Rectangle({0.94f, 1.1f}, 0.36f);
    // The front's hole ends under the window's frame: otherwise both edges would flicker.
    Contour wider = Contour::Rectangle({1, 1.16f}, 0.39f);
    panel(1.77f, 3.56f, std::array{wider.Hole()}, std::array{window.Hole()});
    Mat4 middle = At(0, (1.77f + 3.56f) / 2, Face);
    body.Add(material::Foot, Frame(window, 0.1f, Depth + 0.05f, 0.025f), middle);
    body.Add(material::Glass, Upright(window, 0.03f, 0), middle);
    body.Add(material::Orange, Box({1.1f, 0.07f, 0.03f}, 0.01f), At(0, 1.33f, Face + Depth));
}

void Make(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    AddFoot(body, {2.8f, 4});
    Contour hole = Contour::Circle(Shaft);
    auto storey = [&](const char* paint, Vec2 size, float low, float high, float round, float corner) {
        body.Add(paint,
                 Extrude(Contour::Rectangle(size, corner).Moved({0, TowerZ}), high - low, round,
                         std::array{hole.Hole()}),
                 At(0, low, 0));
    };
    storey(material::Hull, {2 * Half, 2.9f}, FootHeight - 0.02f, 0.92f, 0.03f, 0.4f);
    // Four posts carry the ring above; the lift is visible between them.
    for (float x : {-1.0f, 1.0f}) {
        for (float z : {-0.82f, 1.42f})
            body.Add(material::Hull,
                     Rimmed(Extrude(Contour::Rectangle({0.42f, 0.42f}, 0.14f), 2.75f, 0.01f), 0.3f),
                     At(x * 1.03f, 0.9f, z));
        body.Add(material::Glass,
                 Plain({x * 1.03f - 0.015f, 0.95f, -0.62f}, {x * 1.03f + 0.015f, 3.6f, 1.22f}));
    }
    AddBack(body);
    storey(material::Orange, {2 * Half + 0.04f, 2.94f}, 3.58f, 3.68f, 0.012f, 0.4f);
    storey(material::Hull, {2 * Half + 0.1f, 3}, 3.67f, 4.3f, 0.2f, 0.42f);
    body.Add(material::Foot, Lathe(Contour::Profile({{Shaft + 0.14f, 4.26f},
                                                     {Shaft + 0.14f, 4.36f, 0.02f},
                                                     {Shaft + 0.01f, 4.36f, 0.02f},
                                                     {Shaft, 4.0f}})));
    for (int i = 0; i < 12; i++) // lamps that mark the hatches
        body.Add(i % 3 ? material::Lamp : material::OrangeLamp, Drum(0.03f, 0.014f, 0.005f),
                 Turned(Up, 30 * float(i) + 15) * At(Shaft + 0.08f, 4.352f, 0));
    body.Add(material::Lamp, Ring(Shaft + 0.1f, 0.025f), At(0, 3.56f, 0)); // a ring of light round the shaft
    for (float x : {-0.6f, 0.6f})                                          // guide rails of the lift
        body.Add(material::Metal, Plain({x - 0.03f, 0.9f, 1.12f}, {x + 0.03f, 4.1f, 1.18f}));

    // The exit: a tunnel with a curtain.
    body.Add(material::Hull, Extrude(Contour::Rectangle({1.7f, 1.3f}, 0.2f).Moved({0, -1.28f}), 0.3f, 0.1f),
             At(0, 2.28f, 0));
    for (float x : {-0.76f, 0.76f})
        body.Add(material::Hull, Box({0.16f, 1.46f, 1.2f}, 0.04f), At(x, 1.6f, -1.28f));
    body.Add(material::Foot, Box({1.44f, 0.1f, 1.3f}, 0.02f), At(0, 0.86f, -1.28f));
    for (int i = 0; i < 8; i++)
        body.Add(material::Rubber, Box({0.165f, 1.36f, 0.014f}, 0.004f),
                 At(0.17f * (float(i) - 3.5f), 1.6f, -1.8f + (i % 2 ? 0.01f : 0)));
    body.Add(material::Lamp, Plain({-0.5f, 2.24f, -1.9f}, {0.5f, 2.28f, -1.84f}));

    body.SolidBox({0, 0.45f, 0}, {2.8f, 0.9f, 4});
    for (float x : {-1.05f, 1.05f}) body.SolidBox({x, 2.4f, TowerZ}, {0.46f, 3.2f, 2.7f});
    body.SolidBox({0, 2.3f, 1.45f}, {1.8f, 2.8f, 0.24f});
    body.SolidBox({0, 4.17f, TowerZ}, {2.7f, 0.4f, 3}); // closes the shaft, so that players can't fall in
    body.SolidBox({0, 2.4f, -1.3f}, {1.7f, 0.4f, 1.3f});
    for (float x : {-0.76f, 0.76f}) body.SolidBox({x, 1.6f, -1.28f}, {0.16f, 1.46f, 1.2f});

    for (float side : {-1.0f, 1.0f}) {
        ModelPart& hatch = model.Part(side < 0 ? "Hatch left" : "Hatch right", {0, HatchY, 0});
        // Each hatch is half a disc.
        std::vector<Contour::Corner> half;
        for (int i = 0; i <= 12; i++) {
            float turn = (side > 0 ? -90 : 90) + 15 * float(i);
            half.push_back({(Shaft + 0.02f) * std::cos(turn * 0.0174533f) + side * 0.006f,
                            (Shaft + 0.02f) * std::sin(turn * 0.0174533f)});
        }
        hatch.Add(material::Orange, Worn(Extrude(Contour::Outline(half), 0.06f, 0.0f), 0.8f));
        hatch.Add(material::Foot, Box({0.06f, 0.03f, 0.6f}, 0.012f), At(side * 0.3f, 0.07f, 0));
    }
    ModelPart& lift = model.Part("Lift", catcher::LiftRest);
    lift.Add(material::Metal, Drum(0.64f, 0.08f, 0.02f), At(0, -0.08f, 0));
    lift.Add(material::Orange, Ring(0.6f, 0.02f));
    lift.Add(material::Foot, Box({1.3f, 0.1f, 0.16f}, 0.03f), At(0, -0.1f, 1.02f));
    FinishMachine(model);
}

void Dress(SceneObject& root) {
    auto& view = root.Add<VaelCapsuleCatcher>();
    view.hatchLeft = &PartOf(root, "Hatch left");
    view.hatchRight = &PartOf(root, "Hatch right");
    view.lift = &PartOf(root, "Lift");
}

} // namespace

void RegisterCapsuleCatcher() {
    RegisterModel("Vael/Machines/CapsuleCatcher", "models/machines", Make, Dress);
}
