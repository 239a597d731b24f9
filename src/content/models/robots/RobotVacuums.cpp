#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/robots/RobotModels.h"
#include "play/robots/VaelRobotVacuum.h"
#include "screens/robots/RobotDockInteraction.h"

// Two flat round robots, the second a size larger. They clean in front, towards +z, and carry their dust
// behind a window in the lid.

namespace {

struct Plan {
    float radius, height, wheel;
    int brushes;
};
constexpr Plan Mk1{0.65f, 0.3f, 0.098f, 2}, Mk2{0.85f, 0.38f, 0.12f, 2};

std::string Numbered(const char* kind, int number) { return kind + (" " + std::to_string(number + 1)); }

void AddRobot(Model& model, const Plan& plan) {
    Coarse coarse(0.002f);
    ModelPart& body = model.Root();
    const float R = plan.radius, H = plan.height, window = R * 0.42f;
    auto lathe = [&](const char* paint, std::initializer_list<Contour::Corner> profile,
                     const Mat4& at = Mat4(1)) { body.Add(paint, Lathe(Contour::Profile(profile)), at); };
    lathe(material::Foot, {{R * 0.8f, 0.035f}, {R * 0.97f, 0.05f, 0.02f}, {R * 0.97f, H * 0.42f}});
    lathe(material::Orange, {{R * 0.985f, H * 0.42f}, {R * 0.985f, H * 0.52f}});
    lathe(material::Hull, {{R * 0.97f, H * 0.52f},
                           {R, H * 0.56f, 0.02f},
                           {R * 0.99f, H * 0.84f, 0.07f},
                           {R * 0.8f, H * 0.95f, 0.1f},
                           {window + 0.04f, H * 0.98f}});
    if (&plan == &Mk2) { // the dark lid distinguishes it from the smaller one
        lathe(material::Foot, {{R * 0.83f, H * 0.93f}, {R * 0.8f, H * 0.97f, 0.02f}, {window + 0.04f, H}});
        lathe(material::Orange,
              {{R * 0.87f, H * 0.92f}, {R * 0.85f, H * 0.955f, 0.01f}, {R * 0.8f, H * 0.95f}});
    }
    // A front bumper, and lamps that look like eyes.
    std::vector<Vec3> bow;
    for (int i = -6; i <= 6; i++)
        bow.push_back(Vec3(std::sin(float(i) * 0.19f), 0, std::cos(float(i) * 0.19f)) * (R + 0.008f) +
                      Vec3(0, H * 0.32f, 0));
    body.Add(material::Rubber, Sweep(Contour::Rectangle({0.04f, H * 0.26f}, 0.018f), bow, 0.012f));
    for (float x : {-0.09f, 0.09f})
        body.Add(material::Lamp, Drum(0.024f, 0.02f, 0.006f),
                 At(x, H * 0.7f, R * 0.985f) * Turned(Right, 84));
    body.Add(material::Screen, Upright(Contour::Rectangle({0.34f, 0.09f}, 0.04f), 0.012f, 0.005f),
             At(0, H * 0.7f, R * 0.97f) * Turned(Right, -6));

    // The window in the lid.
    Mat4 middle(1);
    lathe(material::Foot,
          {{window + 0.05f, H * 0.95f}, {window + 0.05f, H, 0.01f}, {window, H, 0.008f}, {window, H * 0.7f}},
          middle);
    lathe(material::Glass, {{window, H * 0.97f}, {window * 0.6f, H * 1.02f, 0.1f}, {0, H * 1.03f}}, middle);
    lathe(material::Dark, {{0, H * 0.3f}, {window, H * 0.3f}}, middle);
    body.Add(material::Orange, Box({0.22f, 0.03f, 0.05f}, 0.014f), At(0, H * 0.96f, -R * 0.8f)); // a handle
    body.Add(material::OrangeLamp, Box({0.12f, 0.014f, 0.02f}, 0.005f), At(0, H * 0.955f, R * 0.58f));

    for (int i = 0; i < 2; i++) {
        float side = i ? 1.0f : -1.0f;
        ModelPart& wheel = model.Part(Numbered("Wheel", i), {side * R * 0.72f, plan.wheel, -R * 0.1f});
        wheel.Add(material::Rubber, Drum(plan.wheel, 0.07f, 0.012f),
                  Turned(Forward, -90) * At(0, -0.035f, 0));
        for (int lug = 0; lug < 12; lug++)
            wheel.Add(material::Rubber, Box({0.07f, 0.012f, 0.02f}, 0.004f),
                      Turned(Right, 30 * float(lug)) * At(0, plan.wheel, 0));
        ModelPart& brush = model.Part(Numbered("Brush", i), {side * R * 0.66f, 0.035f, R * 0.66f});
        brush.Add(material::Orange, Drum(0.055f, 0.03f, 0.01f));
        for (int arm = 0; arm < 5; arm++)
            brush.Add(material::Bristle, Box({0.03f, 0.016f, R * 0.36f}, 0.006f),
                      Turned(Up, 72 * float(arm)) * At(0, 0.005f, R * 0.2f) * Turned(Right, 4));
    }
    model.Part("Dust fill", {0, H * 0.32f, 0})
        .Add(material::DustFill, Drum(window - 0.012f, H * 0.55f, 0.02f));
    for (ModelPart& part : model.parts) {
        part.fewTriangles = true;
        if (part.pieces.size() > 1) OnePaint(part);
    }
    model.onFloor = true;
}

void MakeMk1(Model& model) { AddRobot(model, Mk1); }
void MakeMk2(Model& model) { AddRobot(model, Mk2); }

VaelRobotVacuum& Dress(SceneObject& root) {
    auto& robot = root.Add<VaelRobotVacuum>();
    root.Add<RobotDockInteraction>();
    robot.wheels = NumberedParts(root, "Wheel");
    robot.brushes = NumberedParts(root, "Brush");
    robot.brushDirections = {1, -1};
    robot.dustFill = &PartOf(root, "Dust fill");
    return robot;
}
void DressMk1(SceneObject& root) { Dress(root); }
void DressMk2(SceneObject& root) {
    VaelRobotVacuum& robot = Dress(root);
    robot.halfLength = robot.halfWidth = Mk2.radius;
    robot.bodyHeight = Mk2.height;
    robot.wheelRadius = Mk2.wheel;
    robot.cleaningWidth = 1.7f;
    robot.cleaningOffset = 0.6f;
}

} // namespace

void RegisterRobotVacuums() {
    RegisterModel("Vael/Robots/VacuumMk1", "models/robots", MakeMk1, DressMk1);
    RegisterModel("Vael/Robots/VacuumMk2", "models/robots", MakeMk2, DressMk2);
}
