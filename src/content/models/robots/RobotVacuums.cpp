#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/robots/RobotModels.h"
#include "play/robots/VaelRobotVacuum.h"

// Two flat round robots, the second a size larger. They clean ahead, +z.

namespace {

void AddRobot(Model& model, float radius, float height, float wheel) {
    ModelPart& body = model.Root();
    body.Add(material::White, Drum(radius, height - 0.05f, 0.05f), At(0, 0.05f, 0));
    body.Add(material::Orange, Ring(radius - 0.02f, 0.025f), At(0, height * 0.55f, 0));
    for (int i = 0; i < 2; i++) {
        float side = i ? 1.0f : -1.0f;
        model.Part("Wheel " + std::to_string(i + 1), {side * radius * 0.7f, wheel, 0})
            .Add(material::Rubber, Drum(wheel, 0.08f, 0.01f), Turned(Forward, 90) * At(0, -0.04f, 0));
        model.Part("Brush " + std::to_string(i + 1), {side * radius * 0.55f, 0.03f, radius * 0.7f})
            .Add(material::Bristle, Drum(radius * 0.35f, 0.03f, 0.004f));
    }
    model.Part("Dust fill", {0, 0.1f, -radius * 0.3f})
        .Add(material::DustFill, Drum(radius * 0.4f, height * 0.5f, 0.01f));
    model.onFloor = true;
}

void MakeMk1(Model& model) { AddRobot(model, 0.65f, 0.3f, 0.098f); }
void MakeMk2(Model& model) { AddRobot(model, 0.85f, 0.38f, 0.12f); }

VaelRobotVacuum& Dress(SceneObject& root) {
    auto& robot = root.Add<VaelRobotVacuum>();
    robot.wheels = NumberedParts(root, "Wheel"), robot.brushes = NumberedParts(root, "Brush");
    robot.brushDirections = {1, -1};
    robot.dustFill = &PartOf(root, "Dust fill");
    return robot;
}
void DressMk1(SceneObject& root) { Dress(root); }
void DressMk2(SceneObject& root) {
    VaelRobotVacuum& robot = Dress(root);
    robot.halfLength = robot.halfWidth = 0.85f;
    robot.bodyHeight = 0.38f, robot.wheelRadius = 0.12f;
    robot.cleaningWidth = 1.7f, robot.cleaningOffset = 0.26f;
    robot.capacityKilograms = 30, robot.unloadKilogramsPerSecond = 10;
}

} // namespace

void RegisterRobotVacuums() {
    RegisterModel("Vael/Robots/VacuumMk1", "models/robots", MakeMk1, DressMk1);
    RegisterModel("Vael/Robots/VacuumMk2", "models/robots", MakeMk2, DressMk2);
}
