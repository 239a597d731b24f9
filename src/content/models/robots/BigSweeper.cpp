#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/robots/RobotModels.h"
#include "engine/maths/Scalar.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/robots/sweeper/VaelOrveltRig.h"

// The big sweeper: a body high above six pads that hang on hoses, with a capsule in its bore.

namespace {

constexpr int Pads = 6, Controls = VaelOrveltRig::ControlsPerHose, Bones = VaelOrveltRig::BonesPerHose;
constexpr float PadSize = 0.88f, PadHeight = 0.3f, BodyBottom = 1.5f, BodyTop = 2.6f;
constexpr Vec3 Seat(0, 1.5f, 0), Raised(0, 2.9f, 0);

Vec3 PadRest(int pad) { // two rows of three, under the body
    return {float(pad % 3 - 1) * 1.5f, PadHeight / 2, pad < 3 ? 0.9f : -0.9f};
}

// Where a hose's curve is drawn to at rest, from the body down to the pad.
Vec3 HoseControl(int pad, int control) {
    Vec3 end = PadRest(pad), start(end.x * 0.6f, BodyBottom + 0.15f, end.z * 0.6f);
    float t = float(control) / (Controls - 1);
    Vec3 bulge(end.x * 0.25f, 0, end.z * 0.45f);
    return start + (end - start) * t + bulge * (4 * t * (1 - t));
}

std::string Name(const char* kind, int number) { return kind + (" " + std::to_string(number + 1)); }

void MakeCapsule(Model& model) {
    ModelPart& body = model.Root();
    body.Add(material::White, Drum(0.6f, 1.1f, 0.15f), At(0, 0.15f, 0));
    body.Add(material::Orange, Ring(0.6f, 0.03f), At(0, 0.9f, 0));
    for (int i = 0; i < 8; i++)
        model.Part(Name("Led", i), {0, 0.35f + 0.06f * float(i), 0.61f})
            .Add(material::OrangeLamp, Box({0.12f, 0.04f, 0.02f}, 0.006f));
    model.Part("Flame 1", {0, 0.1f, 0})
        .Add(material::OrangeLamp, Lathe(Contour::Profile({{0, -0.9f}, {0.2f, -0.05f}, {0, 0}})));
}

void DressCapsule(SceneObject& root) {
    auto& capsule = root.Add<VaelLaunchCapsule>();
    for (auto& led : NumberedParts(root, "Led")) capsule.leds.emplace_back(led->Get<MeshRenderer>());
    capsule.flames = {&ShownPart(root, "Flame 1")};
}

void Make(Model& model) {
    ModelPart& body = model.Part("Body", {0, BodyBottom, 0});
    body.Add(material::White, Box({3.8f, BodyTop - BodyBottom, 3.2f}, 0.3f), At(0, 0.55f, 0));
    for (int side = 0; side < 2; side++) {
        float x = side ? 1.0f : -1.0f;
        model
            .Part(side ? "Door right" : "Door left", {x * 0.75f, BodyTop - BodyBottom, 0}, Quat(1, 0, 0, 0),
                  &body)
            .Add(material::Orange, Box({0.75f, 0.06f, 1.5f}, 0.02f), At(-x * 0.375f, 0.03f, 0));
    }
    for (int i = 0; i < 4; i++)
        model.Part(Name("Wheel", i), {i % 2 ? 2.3f : -2.3f, 0.5f, i < 2 ? 1.9f : -1.9f})
            .Add(material::Rubber, Drum(0.5f, 0.4f, 0.04f), Turned(Forward, 90) * At(0, -0.2f, 0));
    for (int pad = 0; pad < Pads; pad++) {
        model.Part(Name("Pad", pad), PadRest(pad))
            .Add(material::Dark, Box({PadSize, PadHeight, PadSize}, 0.06f));
        for (int bone = 0; bone < Bones; bone++) {
            float at = float(bone) / (Bones - 1) * (Controls - 1);
            int from = std::min(int(at), Controls - 2);
            Vec3 start = HoseControl(pad, from), end = HoseControl(pad, from + 1);
            Vec3 place = start + (end - start) * (at - float(from));
            model.Part(Name("Hose bone", pad * Bones + bone), place).Add(material::Rubber, Ball(0.12f));
        }
    }
    model.Part("Dust fill", {0, 0.2f, -1}, Quat(1, 0, 0, 0), &body)
        .Add(material::DustFill, Box({2, 0.5f, 0.8f}, 0.02f), At(0, 0.25f, 0));
    model.onFloor = true;
}

// While it sweeps, the pads swing to and fro, each in its own time.
std::shared_ptr<const VaelOrveltMotion> MakeMotion() {
    auto motion = std::make_shared<VaelOrveltMotion>();
    constexpr int Frames = 96;
    for (int frame = 0; frame < Frames; frame++) {
        for (int pad = 0; pad < Pads; pad++) {
            float turn = 2 * Pi * (float(frame) / Frames + float(pad) / Pads);
            motion->offsets.emplace_back(0.45f * std::sin(turn), 12 * std::cos(turn),
                                         0.25f * std::sin(2 * turn));
        }
        motion->speed.push_back(0.9f);
    }
    return motion;
}

void Dress(SceneObject& root) {
    auto& robot = root.Add<VaelRobotVacuum>();
    robot.wheels = NumberedParts(root, "Wheel");
    robot.dustFill = &PartOf(root, "Dust fill");
    robot.halfLength = 2.4f, robot.halfWidth = 2.5f;
    robot.bodyHeight = BodyTop, robot.wheelRadius = 0.5f;
    robot.cleaningWidth = 4.8f, robot.cleaningDepth = 2.6f, robot.cleaningOffset = 0;
    robot.capacityKilograms = 60;
    robot.immovable = true;
    robot.footprint = {{-2.5f, -2.4f}, {2.5f, -2.4f}, {2.5f, 2.4f}, {-2.5f, 2.4f}};

    auto& rig = root.Add<VaelOrveltRig>();
    rig.body = &PartOf(root, "Body");
    rig.bodyRest = rig.body->LocalPosition();
    rig.doorLeft = &PartOf(root, "Door left"), rig.doorRight = &PartOf(root, "Door right");
    rig.pads = NumberedParts(root, "Pad");
    for (int pad = 0; pad < Pads; pad++) {
        rig.padRest.push_back(PadRest(pad));
        for (int control = 0; control < Controls; control++)
            rig.hoseControls.push_back(HoseControl(pad, control));
    }
    rig.padYaw.assign(Pads, 0);
    rig.hoseBones = NumberedParts(root, "Hose bone");
    static const auto motion = MakeMotion();
    rig.motion = motion;
    rig.padSize = PadSize, rig.padHeight = PadHeight;
    rig.capsuleTemplate = "Vael/Robots/LaunchCapsule";
    SceneObject& capsule = Resources::Load<Template>(rig.capsuleTemplate)->Create(rig.body.Get());
    capsule.SetLocalPosition(DVec3(Seat - rig.bodyRest));
    rig.boreCapsule = capsule.Get<VaelLaunchCapsule>();
    rig.seat = Seat - rig.bodyRest, rig.raised = Raised - rig.bodyRest;
}

} // namespace

void RegisterBigSweeper() {
    RegisterModel("Vael/Robots/LaunchCapsule", "models/robots", MakeCapsule, DressCapsule);
    RegisterModel("Vael/Robots/BigSweeper", "models/robots", Make, Dress);
}
