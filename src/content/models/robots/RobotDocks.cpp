#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/building/KitParts.h"
#include "content/models/machines/MachineParts.h"
#include "content/models/robots/RobotModels.h"
#include "play/robots/VaelRobotDock.h"
#include "rules/building/StructureKinds.h"
#include "rules/robots/RobotSpec.h"
#include "screens/robots/RobotDockInteraction.h"

// A dock is a hexagonal plate, onto which its robot drives, with flat sides towards ±z. The store behind the
// plate sends capsules of dust onto a belt at −z; only the big sweeper's stays empty.

namespace {

struct Plan {
    float apothem, deck, ramp;
    float front, back; ///< metres from the plate's middle, towards −z, to the store's front and back
    float width, height;
    constexpr Plan(int kind, float front, float back, float width, float height)
        : apothem(RobotSpec::Of(kind)->apothem), deck(RobotSpec::Of(kind)->deck),
          ramp(RobotSpec::Of(kind)->ramp), front(front), back(back), width(width), height(height) {}
};
constexpr Plan Mk1{structure::RobotDock, 0.74f, 1.7f, 1.3f, 1.78f};
constexpr Plan Mk2{structure::RobotDockMk2, 0.96f, 2.05f, 1.7f, 2.0f};
constexpr Plan Big{structure::BigSweeperDock, 2.5f, 3.2f, 3.1f, 2.1f};
constexpr float EdgeHeight = RobotSpec::EdgeHeight;

// A hexagon's corners, seen from above, with flat sides towards ±z.
std::vector<Vec2> Hexagon(float apothem) {
    std::vector<Vec2> corners;
    for (int i = 0; i < 6; i++) {
        float turn = 1.0471976f * float(i);
        corners.push_back(Vec2(std::cos(turn), std::sin(turn)) * (apothem / 0.8660254f));
    }
    return corners;
}

/// One plate in the middle with an orange ring, and six round it.
void AddDeckPlates(ModelPart& dock) {
    constexpr float Middle = 1.3f, Gap = 0.05f, Thick = 0.03f;
    Mat4 deck = At(0, Big.deck, 0);
    std::vector<Vec2> inner = Hexagon(Middle + 0.14f), outer = Hexagon(Big.apothem - Big.ramp - 0.06f);
    dock.Add(material::Deck, Plate(Hexagon(Middle), Thick, 0.01f, 0.09f), deck);
    dock.Add(material::Orange, Plate(Hexagon(Middle + 0.09f), 0.012f, 0.004f, 0.09f), deck);
    for (size_t i = 0; i < 6; i++) {
        Vec2 a = outer[i], b = outer[(i + 1) % 6], c = inner[(i + 1) % 6], d = inner[i];
        Vec2 aside = Normalize(b - a) * (Gap / 2);
        dock.Add(material::Deck,
                 Plate(std::array{a + aside, b - aside, c - aside, d + aside}, Thick, 0.01f, 0.06f), deck);
    }
}

void AddPlate(ModelPart& dock, const Plan& plan) {
    // The ramp runs all round, as one wide bevel.
    std::vector<Vec2> outer = Hexagon(plan.apothem), inner = Hexagon(plan.apothem - plan.ramp);
    MeshData ramp;
    for (size_t i = 0; i < 6; i++) {
        Vec2 a = outer[i], b = outer[(i + 1) % 6], c = inner[(i + 1) % 6], d = inner[i];
        const Vec3 corners[] = {
            {a.x, EdgeHeight, a.y}, {b.x, EdgeHeight, b.y}, {c.x, plan.deck, c.y}, {d.x, plan.deck, d.y}};
        Vec3 out = Normalize(Cross(corners[2] - corners[0], corners[1] - corners[0]));
        uint32_t first = uint32_t(ramp.positions.size());
        for (Vec3 p : corners) {
            ramp.positions.push_back(p);
            ramp.normals.push_back(out);
            ramp.colours.push_back({1, 0, 0, 1});
        }
        ramp.indices.insert(ramp.indices.end(), {first, first + 2, first + 1, first, first + 3, first + 2});
    }
    dock.Add(material::Foot, ramp);
    dock.Add(material::Foot, Plate(inner, 0.004f, 0, 0), At(0, plan.deck - 0.004f, 0));
    dock.Add(material::Stone, Plate(outer, 0.2f, 0, 0), At(0, EdgeHeight - 0.2f, 0));
    if (&plan == &Big)
        AddDeckPlates(dock);
    else
        dock.Add(material::Deck, Plate(Hexagon(plan.apothem - plan.ramp - 0.08f), 0.008f, 0.004f, 0.06f),
                 At(0, plan.deck, 0));
    // On small docks, two orange stripes show the robot's way in.
    for (float side : {-1.0f, 1.0f}) {
        if (&plan == &Big) break;
        float x = side * plan.apothem * 0.34f;
        dock.Add(
            material::Orange,
            Plain({x - 0.03f, 0, plan.apothem * 0.1f}, {x + 0.03f, 0.012f, plan.apothem - plan.ramp - 0.1f}),
            At(0, plan.deck, 0));
    }
    for (int i = 0; i < 6; i++) {
        Vec2 corner = Hexagon(plan.apothem - plan.ramp - 0.05f)[size_t(i)];
        dock.Add(material::Lamp, Drum(0.03f, 0.02f, 0.006f), At(corner.x, plan.deck, corner.y));
    }
}

void AddStore(Model& model, ModelPart& dock, const Plan& plan) {
    float depth = plan.back - plan.front, middle = -(plan.front + plan.back) / 2, top = plan.height;
    Vec2 size(plan.width, depth);
    Mat4 at = At(0, 0, middle);
    dock.Add(material::Foot, Extrude(Contour::Rectangle(size + Vec2(0.16f, 0.06f), 0.14f), 0.34f, 0.04f),
             at * At(0, -0.1f, 0));
    Contour plate = Contour::Rectangle(size, 0.26f);
    dock.Add(material::Hull, Rimmed(Extrude(plate, top * 0.8f - 0.2f, 0.03f), 0.25f), at * At(0, 0.2f, 0));
    dock.Add(material::Orange, Extrude(plate.Grown(0.015f), 0.06f, 0.012f), at * At(0, top * 0.78f, 0));
    dock.Add(material::Hull, Extrude(plate.Grown(0.04f), top * 0.2f, 0.13f), at * At(0, top * 0.8f, 0));
    constexpr float Proud = 0.08f; // metres; otherwise the wall would hide the flaps
    AddPort(dock, At(0, 0, -plan.back - Proud) * Turned(Up, 180));

    // A window in front shows the dust. Below it are two metal contacts.
    Mat4 front = At(0, top * 0.56f, -plan.front);
    Contour window = Contour::Rectangle({plan.width * 0.56f, top * 0.26f}, 0.1f);
    dock.Add(material::Foot, Frame(window, 0.06f, 0.06f, 0.02f), front * At(0, 0, -0.02f));
    dock.Add(material::Dark, Upright(window, 0.004f, 0), front);
    dock.Add(material::Glass, Upright(window, 0.004f, 0), front * At(0, 0, 0.035f));
    dock.Add(material::Hull, Box({plan.width * 0.7f, 0.05f, 0.16f}, 0.02f),
             At(0, top * 0.36f, -plan.front + 0.05f));
    for (float x : {-0.2f, 0.2f})
        dock.Add(material::Metal, Box({0.1f, 0.06f, 0.05f}, 0.012f), At(x, 0.16f, -plan.front + 0.04f));
    dock.Add(material::OrangeLamp, Box({plan.width * 0.4f, 0.03f, 0.02f}, 0.008f),
             front * At(0, top * 0.19f, 0.01f));
    dock.Add(material::Metal, Tube(std::array{Vec3(plan.width * 0.36f, top, middle),
                                              Vec3(plan.width * 0.36f, top + 0.34f, middle)},
                                   0.01f));
    dock.Add(material::OrangeLamp, Ball(0.03f), At(plan.width * 0.36f, top + 0.35f, middle));
    dock.SolidBox({0, top / 2, middle}, {plan.width, top, depth});

    model.Part("Dust fill", {0, top * 0.56f - top * 0.13f, -plan.front + 0.018f})
        .Add(material::DustFill,
             Plain({-plan.width * 0.28f, 0, -0.012f}, {plan.width * 0.28f, top * 0.13f, 0.01f}));
}

/// A separator on the store's roof, by which players tell the Mk2 dock from the Mk1 at a glance.
void AddSeparator(ModelPart& dock) {
    constexpr float Radius = 0.44f;
    Mat4 roof = At(-0.2f, Mk2.height, -(Mk2.front + Mk2.back) / 2);
    dock.Add(material::Foot, Drum(Radius + 0.06f, 0.12f, 0.03f), roof * At(0, -0.03f, 0));
    dock.Add(material::Hull, Drum(Radius, 0.3f, 0.02f), roof);
    dock.Add(material::Orange, Drum(Radius + 0.02f, 0.1f, 0.015f), roof * At(0, 0.28f, 0));
    dock.Add(material::Hull,
             Lathe(Contour::Profile({{Radius, 0.38f}, {Radius * 0.8f, 0.56f, 0.1f}, {0, 0.6f}})), roof);
    dock.SolidBox(TransformPoint(roof, {0, 0.27f, 0}), {1.6f * Radius, 0.54f, 1.6f * Radius});
}

/// Parts that only the big sweeper's dock has: beacons on both sides of the plate, and hoses above the
/// sweeper's tanks.
void AddBerth(ModelPart& dock) {
    // `Tank`, `Coupling` and `Reach` are the x, y and z at which the hoses end, above the sweeper's tanks.
    constexpr float Beacon = 3.32f, Tank = 1.55f, Coupling = 4.12f, Reach = -1.0f;
    constexpr float Middle = -(Big.front + Big.back) / 2;
    for (float side : {-1.0f, 1.0f}) {
        Mat4 beacon = At(side * Beacon, 0, 0);
        dock.Add(material::Foot, Extrude(Contour::Rectangle(Vec2(0.44f), 0.1f), 0.3f, 0.03f), beacon);
        dock.Add(material::Hull, Drum(0.14f, 0.8f, 0.02f), beacon * At(0, 0.26f, 0));
        dock.Add(material::Orange, Drum(0.15f, 0.08f, 0.012f), beacon * At(0, 0.94f, 0));
        dock.Add(material::Lamp, Drum(0.12f, 0.12f, 0.02f), beacon * At(0, 1.01f, 0));
        dock.Add(material::Hull, Drum(0.18f, 0.1f, 0.045f), beacon * At(0, 1.12f, 0));
        dock.SolidBox({side * Beacon, 0.6f, 0}, {0.4f, 1.2f, 0.4f});

        Vec3 foot(side * 1.1f, Big.height - 0.1f, Middle), bend(side * Tank, Coupling + 0.2f, Middle + 0.1f),
            end(side * Tank, Coupling + 0.2f, Reach);
        dock.Add(material::Foot, Drum(0.2f, 0.16f, 0.04f), At(foot));
        dock.Add(material::Hull, Tube(Bent({foot, bend, end}, 0.35f), 0.1f));
        dock.Add(material::Orange, Drum(0.135f, 0.1f, 0.02f),
                 At(side * Tank, Coupling + 0.2f, -2.0f) * Turned(Right, 90));
        dock.Add(material::Hull, Ball(0.15f), At(end));
        dock.Add(material::Rubber, Hose(std::array{end, end - Up * 0.2f}, 0.09f, 0.05f));
        dock.Add(material::Orange, Drum(0.17f, 0.08f, 0.02f), At(side * Tank, Coupling - 0.05f, Reach));

        Mat4 vent = At(side * 1.02f, 1.0f, -Big.back) * Turned(Up, 180);
        Contour grille = Contour::Rectangle({0.6f, 0.9f}, 0.12f);
        dock.Add(material::Foot, Frame(grille, 0.05f, 0.04f, 0.015f), vent);
        dock.Add(material::Dark, Upright(grille, 0.006f, 0), vent);
        for (int i = 0; i < 6; i++)
            dock.Add(material::Hull, Box({0.56f, 0.07f, 0.03f}, 0.012f),
                     vent * At(0, 0.14f * (float(i) - 2.5f), 0.02f) * Turned(Right, 30));
    }
}

void AddDock(Model& model, const Plan& plan) {
    Coarse coarse(0.003f);
    ModelPart& dock = model.Root();
    AddPlate(dock, plan);
    AddStore(model, dock, plan);
    if (&plan == &Big) AddBerth(dock);
    if (&plan == &Mk2) AddSeparator(dock);
    for (ModelPart& part : model.parts) part.fewTriangles = true;
    OnePaint(dock);
    model.onFloor = true;
}

void MakeMk1(Model& model) { AddDock(model, Mk1); }
void MakeMk2(Model& model) { AddDock(model, Mk2); }
void MakeBig(Model& model) { AddDock(model, Big); }

void Dress(SceneObject& root) {
    auto& dock = root.Add<VaelRobotDock>();
    root.Add<RobotDockInteraction>();
    if (SceneObject* fill = root.FindDeep("Dust fill")) dock.dustFill = fill;
}

} // namespace

void RegisterRobotDocks() {
    constexpr const char* Sources =
        "models/robots models/machines/MachineParts.cpp.o models/building/KitParts.cpp.o";
    RegisterModel("Vael/Robots/DockMk1", Sources, MakeMk1, Dress);
    RegisterModel("Vael/Robots/DockMk2", Sources, MakeMk2, Dress);
    RegisterModel("Vael/Robots/BigSweeperDock", Sources, MakeBig, Dress);
}
