#include "content/kit/ModelLibrary.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/robots/RobotModels.h"
#include "engine/maths/Scalar.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/robots/sweeper/VaelOrveltRig.h"

#include <array>

// The big sweeper: a body with six cleaning pads on hoses below it, and with a capsule in a shaft. The body
// is so high that players can stand on the pads.

namespace {

constexpr int Pads = 6, Controls = SweeperHose::Controls;
constexpr float PadSize = 0.88f, PadHeight = 0.3f, BodyBottom = 2.6f, BodyTop = 3.72f, HoseRadius = 0.12f;
constexpr float Bore = 0.66f; ///< radius of the capsule's shaft
constexpr Vec3 Seat(0, BodyBottom - 0.23f, 0), Raised(0, BodyTop + 0.18f, 0);
constexpr Vec3 Wheels[] = {
    {-2.25f, 0.55f, 1.75f}, {2.25f, 0.55f, 1.75f}, {-2.25f, 0.55f, -1.75f}, {2.25f, 0.55f, -1.75f}};

// Two rows of pads under the body, `RowZ` metres ahead of its middle and as far behind it. The rear pads
// sweep between the tracks of the front ones.
constexpr float RowZ = 0.6f;
constexpr float PadX[Pads] = {-2, -0.4f, 1.2f, -1.2f, 0.4f, 2};
Vec3 PadRest(int pad) { return {PadX[pad], 0, pad < 3 ? RowZ : -RowZ}; }

/// Metres from a pad's middle outwards to its hose, which leaves room to stand between the rows.
constexpr float HoseZ = 0.26f;

// The control points of a hose's curve at rest, from the body down to the pad.
std::array<Vec3, Controls> HoseControls(int pad) {
    float side = PadRest(pad).z > 0 ? 1.0f : -1.0f;
    Vec3 end = PadRest(pad) + Vec3(0, PadHeight, side * HoseZ);
    Vec3 start(end.x * 0.72f, BodyBottom + 0.1f, side * 1.15f);
    std::array<Vec3, Controls> controls;
    for (int i = 0; i < Controls; i++) {
        float t = float(i) / (Controls - 1);
        controls[size_t(i)] = start + (end - start) * t + Vec3(0, 0, side * 1.2f * t * (1 - t));
    }
    return controls;
}

std::string Name(const char* kind, int number) { return kind + (" " + std::to_string(number + 1)); }

void Finish(Model& model) {
    for (ModelPart& part : model.parts) {
        part.fewTriangles = true;
        if (part.pieces.size() > 1) OnePaint(part);
    }
}

// The capsule that is fired

void MakeCapsule(Model& model) {
    Coarse coarse(0.002f);
    ModelPart& body = model.Root();
    auto lathe = [&](const char* paint, std::initializer_list<Contour::Corner> profile) {
        body.Add(paint, Lathe(Contour::Profile(profile)));
    };
    lathe(
        material::Foot,
        {{0, 0.12f}, {0.2f, 0.04f}, {0.3f, 0, 0.02f}, {0.34f, 0.12f}, {0.52f, 0.16f, 0.04f}, {0.56f, 0.24f}});
    lathe(material::Hull, {{0.54f, 0.22f}, {0.56f, 0.3f, 0.03f}, {0.56f, 0.9f, 0.03f}});
    lathe(material::Orange, {{0.575f, 0.9f}, {0.575f, 0.98f}});
    lathe(material::Hull,
          {{0.56f, 0.98f}, {0.58f, 1.02f, 0.02f}, {0.5f, 1.2f, 0.2f}, {0.24f, 1.32f, 0.1f}, {0, 1.34f}});
    for (int i = 0; i < 4; i++)
        body.Add(material::Orange, Box({0.04f, 0.34f, 0.1f}, 0.015f),
                 Turned(Up, 90 * float(i) + 45) * At(0, 0.26f, 0.55f));
    body.Add(material::Foot, Upright(Contour::Rectangle({0.2f, 0.54f}, 0.05f), 0.05f, 0.015f),
             At(0, 0.6f, 0.53f));
    for (int i = 0; i < 8; i++)
        model.Part(Name("Led", i), {0, 0.39f + 0.06f * float(i), 0.585f})
            .Add(material::OrangeLamp, Box({0.12f, 0.04f, 0.02f}, 0.006f));
    model.Part("Flame 1", {0, 0.08f, 0})
        .Add(material::OrangeLamp,
             Lathe(Contour::Profile({{0, -1.1f}, {0.1f, -0.6f, 0.2f}, {0.22f, -0.08f, 0.1f}, {0, 0}})));
    Finish(model);
}

void DressCapsule(SceneObject& root) {
    auto& capsule = root.Add<VaelLaunchCapsule>();
    for (auto& led : NumberedParts(root, "Led")) capsule.leds.emplace_back(led->Get<MeshRenderer>());
    MeshRenderer& flame = ShownPart(root, "Flame 1");
    flame.values.Set("_EmissionColor", Vec4(9, 3.4f, 0.5f, 1));
    capsule.flames = {&flame};
}

// The sweeper itself

void AddBody(Model& model) {
    ModelPart& body = model.Part("Body", {0, BodyBottom, 0});
    float middle = (BodyTop - BodyBottom) / 2;
    Sculpture hull;
    hull.Add(Block({0, middle, 0}, {3.9f, BodyTop - BodyBottom, 3.3f}, 0.42f));
    hull.Add(Block({0, middle - 0.1f, 0.4f}, {2.6f, 0.9f, 3.6f}, 0.4f), 0.45f);
    hull.Cut(Limb({0, -1, 0}, Bore, {0, 3, 0}, Bore));
    hull.Seam(Block({0, -0.6f, 0}, {9, 2, 9}, 0), -0.02f, 0.15f);
    body.Add(material::Hull, hull.Mesh(0.055f));
    auto ring = [&](const char* paint, std::initializer_list<Contour::Corner> profile) {
        body.Add(paint, Lathe(Contour::Profile(profile)));
    };
    float top = BodyTop - BodyBottom;
    ring(material::Foot, {{Bore + 0.12f, top - 0.04f},
                          {Bore + 0.12f, top + 0.03f, 0.02f},
                          {Bore, top + 0.03f, 0.02f},
                          {Bore - 0.02f, 0.1f}});
    // One wide visor, with lamps below it.
    body.Add(material::Orange, Worn(Frame(Contour::Rectangle({1.7f, 0.42f}, 0.2f), 0.1f, 0.12f, 0.04f), 0.8f),
             At(0, middle + 0.08f, 2.14f));
    body.Add(material::Tinted, Upright(Contour::Rectangle({1.7f, 0.42f}, 0.2f), 0.06f, 0.03f),
             At(0, middle + 0.08f, 2.14f));
    for (float x : {-0.9f, 0.9f})
        body.Add(material::Lamp, Drum(0.1f, 0.04f, 0.012f), At(x, 0.18f, 2.16f) * Turned(Right, 90));
    for (float x : {-1.55f, 1.55f}) { // tanks, and beacons on them
        body.Add(material::White, Extrude(Contour::Rectangle({0.5f, 1.7f}, 0.22f), 0.16f, 0.08f),
                 At(x, top - 0.03f, -0.2f));
        body.Add(material::OrangeLamp, Drum(0.07f, 0.12f, 0.04f), At(x, top + 0.12f, 0.45f));
    }
    body.Add(material::Orange, Box({2.6f, 0.08f, 0.06f}, 0.025f), At(0, middle + 0.1f, -1.66f));
    for (int pad = 0; pad < Pads; pad++) {
        Vec3 from = HoseControls(pad).front() - Vec3(0, BodyBottom, 0);
        body.Add(material::Foot, Drum(HoseRadius + 0.06f, 0.2f, 0.04f), At(from - Up * 0.12f));
    }
    for (Vec3 wheel : Wheels) { // legs, with a knee
        Vec3 hip(wheel.x * 0.72f, 0.4f, wheel.z * 0.66f),
            foot = wheel + Vec3(wheel.x > 0 ? -0.34f : 0.34f, 0.1f - BodyBottom, 0);
        Vec3 knee = (hip + foot) * 0.5f + Vec3(wheel.x > 0 ? 0.16f : -0.16f, 0.3f, 0);
        body.Add(material::Foot, Tube(std::array{hip, knee}, 0.12f));
        body.Add(material::Hull, Tube(std::array{knee, foot}, 0.09f));
        body.Add(material::Orange, Ball(0.15f), At(knee));
    }
    for (int side = 0; side < 2; side++) {
        float x = side ? 1.0f : -1.0f;
        // Each door is half of the lid over the capsule's shaft, and turns about its outer edge.
        ModelPart& door = model.Part(side ? "Door right" : "Door left", {x * (Bore + 0.04f), top + 0.05f, 0},
                                     Quat(1, 0, 0, 0), &body);
        door.Add(material::Orange, Worn(Box({Bore, 0.06f, 2 * Bore * 0.94f}, 0.025f), 0.8f),
                 At(-x * (Bore / 2 + 0.03f), 0.01f, 0));
        door.Add(material::Foot, Drum(0.04f, 1.1f, 0.01f), At(0, 0, -0.55f) * Turned(Right, 90));
    }
    model.Part("Dust fill", {0, 0.2f, -1.2f}, Quat(1, 0, 0, 0), &body)
        .Add(material::DustFill, Box({2, 0.5f, 0.5f}, 0.02f), At(0, 0.25f, 0));
}

void AddWheels(Model& model) {
    for (int i = 0; i < 4; i++) {
        ModelPart& wheel = model.Part(Name("Wheel", i), Wheels[i]);
        bool left = Wheels[i].x < 0;
        Mat4 lying = Turned(Forward, left ? 90.0f : -90.0f);
        wheel.Add(material::Rubber,
                  Lathe(Contour::Profile({{0.3f, -0.2f},
                                          {0.48f, -0.22f, 0.04f},
                                          {0.55f, -0.12f, 0.05f},
                                          {0.55f, 0.12f, 0.05f},
                                          {0.48f, 0.22f, 0.04f},
                                          {0.3f, 0.2f}})),
                  lying);
        wheel.Add(material::Orange,
                  Lathe(Contour::Profile({{0.31f, 0.18f}, {0.31f, 0.215f, 0.01f}, {0.26f, 0.215f}})), lying);
        wheel.Add(material::Hull,
                  Lathe(Contour::Profile(
                      {{0.27f, 0.18f}, {0.2f, 0.17f, 0.03f}, {0.14f, 0.24f, 0.04f}, {0, 0.25f}})),
                  lying);
        wheel.Add(material::Foot, Lathe(Contour::Profile({{0, -0.15f}, {0.31f, -0.17f}})), lying); // its back
        wheel.Add(material::Foot, Drum(0.08f, 0.42f, 0), lying * At(0, -0.42f, 0));                // its axle
        for (int lug = 0; lug < 16; lug++)
            wheel.Add(material::Rubber, Box({0.34f, 0.05f, 0.07f}, 0),
                      Turned(Right, 22.5f * float(lug)) * At(0, 0.545f, 0));
    }
}

void AddPads(Model& model) {
    for (int i = 0; i < Pads; i++) {
        ModelPart& pad = model.Part(Name("Pad", i), PadRest(i));
        pad.Add(material::Bristle, Extrude(Contour::Rectangle(Vec2(PadSize - 0.06f), 0.1f), 0.1f, 0),
                Mat4(1));
        pad.Add(material::Foot, Extrude(Contour::Rectangle(Vec2(PadSize), 0.14f), 0.07f, 0.02f),
                At(0, 0.08f, 0));
        pad.Add(material::Hull, Extrude(Contour::Rectangle(Vec2(PadSize - 0.08f), 0.16f), 0.12f, 0.06f),
                At(0, 0.14f, 0));
        pad.Add(material::Orange, Drum(HoseRadius + 0.05f, 0.08f, 0.02f),
                At(0, 0.24f, PadRest(i).z > 0 ? HoseZ : -HoseZ));
    }
}

void AddHoses(Model& model) {
    std::vector<BoneLine> bones;
    std::vector<SweeperHose> hoses;
    for (int pad = 0; pad < Pads; pad++) {
        hoses.emplace_back(HoseControls(pad));
        for (Vec3 place : hoses.back().places) {
            std::string name = Name("Hose bone", int(bones.size()));
            model.Part(name, place);
            model.bones.push_back(name);
            bones.push_back({place, place, HoseRadius});
        }
    }
    ModelPart& parts = model.Part("Hoses");
    for (const SweeperHose& line : hoses) {
        MeshData hose = Hose(line.places, HoseRadius, 0.1f);
        Skin(hose, bones, 0.16f);
        parts.Add(material::Rubber, hose);
    }
}

void Make(Model& model) {
    Coarse coarse(0.004f);
    AddBody(model);
    AddWheels(model);
    AddPads(model);
    AddHoses(model);
    Finish(model);
    model.onFloor = true;
}

// All pads swing alike, the rear ones half a cycle later. In half a cycle the sweeper drives as far as the
// rows are apart, so the tracks of both rows lie side by side.
std::shared_ptr<const VaelOrveltMotion> MakeMotion() {
    auto motion = std::make_shared<VaelOrveltMotion>();
    constexpr float Speed = 0.9f, Aside = 0.22f, Ahead = 0.06f, Turn = 7;
    auto frames = int(2 * 2 * RowZ / Speed * motion->fps);
    for (int frame = 0; frame < frames; frame++) {
        for (int pad = 0; pad < Pads; pad++) {
            float turn = 2 * Pi * (float(frame) / float(frames) + (pad < 3 ? 0 : 0.5f));
            motion->offsets.emplace_back(Aside * std::sin(turn), Turn * std::cos(turn),
                                         Ahead * std::sin(2 * turn));
        }
        motion->speed.push_back(Speed);
    }
    return motion;
}

void Dress(SceneObject& root) {
    auto& robot = root.Add<VaelRobotVacuum>();
    robot.wheels = NumberedParts(root, "Wheel");
    robot.dustFill = &PartOf(root, "Dust fill");
    robot.halfLength = 2.4f;
    robot.halfWidth = 2.5f;
    robot.bodyHeight = BodyTop;
    robot.wheelRadius = Wheels[0].y;
    robot.turnRate = 35;
    robot.cleaningWidth = 4.6f;
    robot.cleaningDepth = 2.6f;
    robot.cleaningOffset = 0;
    robot.immovable = true;
    robot.footprint = {{-2.5f, -2.4f}, {2.5f, -2.4f}, {2.5f, 2.4f}, {-2.5f, 2.4f}};
    robot.deckHeight = PadHeight;
    robot.underside = BodyBottom;
    robot.domeShare = 0.78f;

    auto& rig = root.Add<VaelOrveltRig>();
    rig.body = &PartOf(root, "Body");
    rig.bodyRest = rig.body->LocalPosition();
    rig.doorLeft = &PartOf(root, "Door left");
    rig.doorRight = &PartOf(root, "Door right");
    rig.pads = NumberedParts(root, "Pad");
    for (int pad = 0; pad < Pads; pad++) {
        rig.padRest.push_back(PadRest(pad));
        rig.hoses.push_back(HoseControls(pad));
    }
    rig.hoseBones = NumberedParts(root, "Hose bone");
    static const auto motion = MakeMotion();
    rig.motion = motion;
    rig.padSize = PadSize;
    rig.padHeight = PadHeight;
    SceneObject& capsule = Resources::Load<Template>("Vael/Robots/LaunchCapsule")->Create(rig.body);
    capsule.SetLocalPosition(DVec3(Seat - rig.bodyRest));
    PartOf(capsule, "Flame 1").SetActive(false);
    rig.boreCapsule = capsule.Get<VaelLaunchCapsule>();
    rig.seat = Seat - rig.bodyRest;
    rig.raised = Raised - rig.bodyRest;
}

} // namespace

void RegisterBigSweeper() {
    RegisterModel("Vael/Robots/LaunchCapsule", "models/robots", MakeCapsule, DressCapsule);
    RegisterModel("Vael/Robots/BigSweeper", "models/robots", Make, Dress);
}
