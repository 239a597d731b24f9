#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/conveyors/machines/VaelSolarPanelView.h"

// Three panels that look to −z: one on a post, two on a post, and a field that follows the sun.

namespace {

constexpr float PostTilt = 25, TwinTilt = 30, TrackerTilt = 35; // degrees
constexpr Vec3 ArrayHinge(0, 3.1f, 0), Barrel(0, 2.1f, -0.16f), Rod(0, -0.16f, -0.75f);

void AddPanel(ModelPart& part, Vec2 size, const Mat4& at) {
    part.Add(material::Screen, Box({size.x, 0.03f, size.y}, 0.01f), at);
    part.Add(material::White, Box({size.x + 0.08f, 0.05f, size.y + 0.08f}, 0.02f), at * At(0, -0.03f, 0));
}

// Leans the top of what lies flat towards −z.
Mat4 Tilted(float degrees) { return Turned(Right, -degrees); }

void AddPost(Model& model, float height) {
    ModelPart& body = model.Root();
    body.Add(material::Dark, Drum(0.45f, 0.12f, 0.02f));
    body.Add(material::White, Drum(0.09f, height, 0.02f));
    body.SolidBox({0, height / 2, 0}, {0.4f, height, 0.4f});
    model.Part("Charge lights", {0, 1.2f, -0.12f})
        .Add(material::OrangeLamp, Box({0.06f, 0.5f, 0.03f}, 0.008f));
    model.onFloor = true;
}

void MakePost(Model& model) {
    AddPost(model, 2.4f);
    AddPanel(model.Root(), {1.5f, 1}, At(0, 2.5f, 0) * Tilted(PostTilt));
}

void MakeTwin(Model& model) {
    AddPost(model, 2.8f);
    for (float x : {-0.85f, 0.85f}) AddPanel(model.Root(), {1.6f, 1.5f}, At(x, 2.95f, 0) * Tilted(TwinTilt));
}

void MakeTracker(Model& model) {
    AddPost(model, 2);
    ModelPart& head = model.Part("Head");
    head.Add(material::White, Drum(0.14f, ArrayHinge.y - 2, 0.02f), At(0, 2, 0));
    ModelPart& array = model.Part("Array", ArrayHinge, AxisTurn(Right, -TrackerTilt), &head);
    AddPanel(array, {4.4f, 2.9f}, At(0, 0.12f, 0));
    auto rodPlace = Compose(ArrayHinge, AxisTurn(Right, -TrackerTilt)) * Vec4(Rod, 1);
    Vec3 way = Normalize(Vec3(rodPlace) - Barrel);
    ModelPart& barrel = model.Part("Actuator barrel", Barrel, Quat(1, 0, 0, 0), &head);
    barrel.Add(material::Dark, Tube(std::array{Vec3(0), way * 0.7f}, 0.05f));
    Vec3 back = Inverse(AxisTurn(Right, -TrackerTilt)) * -way;
    ModelPart& rod = model.Part("Actuator rod", Rod, Quat(1, 0, 0, 0), &array);
    rod.Add(material::Metal, Tube(std::array{Vec3(0), back * 0.7f}, 0.025f));
}

VaelSolarPanelView& Dress(SceneObject& root, float batteryKwh, float tilt) {
    auto& view = root.Add<VaelSolarPanelView>();
    view.chargeLights = &ShownPart(root, "Charge lights");
    view.batteryKwh = batteryKwh;
    view.restTilt = tilt;
    return view;
}

void DressPost(SceneObject& root) { Dress(root, 0, PostTilt); }
void DressTwin(SceneObject& root) { Dress(root, 4, TwinTilt); }
void DressTracker(SceneObject& root) {
    auto& view = Dress(root, 10, TrackerTilt);
    view.head = &PartOf(root, "Head");
    view.array = &PartOf(root, "Array");
    view.actuatorBarrel = &PartOf(root, "Actuator barrel");
    view.actuatorRod = &PartOf(root, "Actuator rod");
    Vec3 way = Normalize(view.actuatorRod->Position() - view.actuatorBarrel->Position());
    view.barrelRestDirection = view.head->DirectionToLocal(way);
    view.rodRestDirection = view.array->DirectionToLocal(-way);
}

} // namespace

void RegisterSolarPanels() {
    RegisterModel("Vael/Machines/SolarPost", "models/machines", MakePost, DressPost);
    RegisterModel("Vael/Machines/SolarTwin", "models/machines", MakeTwin, DressTwin);
    RegisterModel("Vael/Machines/SolarTracker", "models/machines", MakeTracker, DressTracker);
}
