#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/robots/RobotModels.h"
#include "play/robots/VaelRobotDock.h"

// A hexagonal plate with flat sides to ±z, onto which the robot drives, and behind it the store with its
// belt.

namespace {

struct Plan {
    float apothem, deck, ramp;
    float store, back; ///< where the tower begins, and where its belt leaves, behind the middle
    Vec2 tower;        ///< its width and height
};
constexpr Plan Mk1{1.085f, 0.06f, 0.13f, 0.72f, 1.75f, {1.2f, 1.3f}};
constexpr Plan Mk2{1.4f, 0.06f, 0.15f, 0.95f, 2.1f, {1.6f, 1.6f}};
constexpr Plan Big{3.2f, 0.1f, 0.4f, 0, 0, {0, 0}};

void AddPlate(Model& model, const Plan& plan) {
    model.Root().Add(material::Foot, Extrude(Contour::Hexagon(plan.apothem * 2, 0.04f), plan.deck, 0.02f));
    model.onFloor = true;
}

void AddDock(Model& model, const Plan& plan, const char* preview) {
    AddPlate(model, plan);
    ModelPart& dock = model.Root();
    float depth = plan.back - plan.store, middle = -(plan.store + plan.back) / 2;
    dock.Add(material::White, Box({plan.tower.x, plan.tower.y, depth}, 0.1f),
             At(0, plan.tower.y / 2, middle));
    dock.SolidBox({0, plan.tower.y / 2, middle}, {plan.tower.x, plan.tower.y, depth});
    model.Part("Dust fill", {0, 0.35f, -plan.store})
        .Add(material::DustFill, Box({plan.tower.x * 0.6f, 0.4f, 0.1f}, 0.01f), At(0, 0.2f, 0));
    (void)preview;
    ModelPart& parked = model.Part(VaelRobotDock::ParkedPreview, {0, plan.deck, 0});
    parked.Add(material::White, Drum(plan.apothem * 0.6f, 0.28f, 0.05f));
    parked.hidden = true;
}

void MakeMk1(Model& model) { AddDock(model, Mk1, "Vael/Robots/VacuumMk1"); }
void MakeMk2(Model& model) { AddDock(model, Mk2, "Vael/Robots/VacuumMk2"); }
void MakeBig(Model& model) { AddPlate(model, Big); }

VaelRobotDock& Dress(SceneObject& root, const Plan& plan, const char* robot) {
    auto& dock = root.Add<VaelRobotDock>();
    dock.robotTemplate = robot;
    dock.baseApothem = plan.apothem;
    dock.deckHeight = plan.deck, dock.rampRun = plan.ramp;
    if (SceneObject* fill = root.FindDeep("Dust fill")) dock.dustFill = fill;
    return dock;
}
void DressMk1(SceneObject& root) { Dress(root, Mk1, "Vael/Robots/VacuumMk1"); }
void DressMk2(SceneObject& root) {
    VaelRobotDock& dock = Dress(root, Mk2, "Vael/Robots/VacuumMk2");
    dock.displayName = "Robot vacuum dock Mk II";
    dock.rings = 2;
    dock.capacityKilograms = 250;
}
void DressBig(SceneObject& root) {
    VaelRobotDock& dock = Dress(root, Big, "Vael/Robots/BigSweeper");
    dock.displayName = "O.R.V.E.L.T.";
}

} // namespace

void RegisterRobotDocks() {
    RegisterModel("Vael/Robots/DockMk1", "models/robots", MakeMk1, DressMk1);
    RegisterModel("Vael/Robots/DockMk2", "models/robots", MakeMk2, DressMk2);
    RegisterModel("Vael/Robots/BigSweeperDock", "models/robots", MakeBig, DressBig);
}
