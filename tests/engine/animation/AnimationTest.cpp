#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

/// An animated model: hips with a chest, an arm and a head.
struct Model {
    SceneObject& root = SceneObject::Create("model");
    SceneObject& hips = SceneObject::Create("Hips", &root);
    SceneObject& chest = SceneObject::Create("Chest", &hips);
    SceneObject& arm = SceneObject::Create("UpperArm.L", &chest);
    SceneObject& head = SceneObject::Create("Head", &chest);
    Animator& animator = root.Add<Animator>();

    Model() {
        Animation::Start();
        Frame::Reset();
        Time::SetScale(1);
        hips.SetLocalPosition({0, 1, 0});
        arm.SetLocalRotation(AxisTurn(Forward, 20));
        head.SetLocalRotation(AxisTurn(Up, 33));
    }
    ~Model() { root.DestroyNow(); }
};

/// Makes a clip of one second that turns a bone evenly about x, from one angle to another (degrees).
std::shared_ptr<const Clip> Turning(std::string bone, float from, float to, bool loops = false) {
    auto clip = std::make_shared<Clip>();
    clip->framesPerSecond = 10;
    clip->frames = 11;
    clip->loops = loops;
    Clip::Track track{std::move(bone), {}, {}, {}};
    for (int i = 0; i <= 10; i++)
        track.rotations.push_back(AxisTurn(Right, from + (to - from) * float(i) / 10));
    clip->tracks = {track};
    return clip;
}

float Degrees(const SceneObject& bone) { return SignedAngle(Up, bone.LocalRotation() * Up, Right); }

} // namespace

TEST(Animation, ClipsRunAtTheirRateAndTime) {
    Model model;
    int loop = model.animator.Add(Turning("Hips", 0, 90, true));
    model.animator.SetWeight(loop, 1);
    struct Case {
        float rate, start, seconds, degrees;
    };
    for (Case c : {Case{1, 0, 0.25f, 22.5f},
                   {2, 0.3f, 0.2f, 63},
                   {-1, 0.1f, 0.2f, 81},
                   {1, 0.9f, 0.2f, 9},
                   {0, 0.5f, 0.2f, 45}}) {
        model.animator.SetRate(loop, c.rate);
        model.animator.SetTime(loop, c.start);
        Frame::Run(c.seconds);
        EXPECT_NEAR(Degrees(model.hips), c.degrees, 0.01f) << c.rate;
    }
    int once = model.animator.Add(Turning("Hips", 0, 90));
    model.animator.SetWeight(loop, 0);
    model.animator.SetWeight(once, 1);
    model.animator.SetTime(once, 7);
    model.animator.Evaluate();
    EXPECT_NEAR(Degrees(model.hips), 90, 0.01f) << "stands at its end";

    Time::SetScale(0);
    model.animator.SetTime(once, 0.5f);
    Frame::Run(0.2);
    EXPECT_NEAR(Degrees(model.hips), 45, 0.01f);
    model.animator.SetUnscaled(true);
    Frame::Run(0.2);
    EXPECT_NEAR(Degrees(model.hips), 63, 0.01f);
    Time::SetScale(1);
}

TEST(Animation, WeightsMixAndTheRestFillsUp) {
    Model model;
    int hips = model.animator.Add(Turning("Hips", 40, 40));
    int arm = model.animator.Add(Turning("Chest/UpperArm.L", 60, 60)); // moves nothing: the path lacks Hips
    int both = model.animator.Add(Turning("Hips/Chest/UpperArm.L", 60, 60));
    auto moved = std::make_shared<Clip>();
    moved->frames = 1;
    moved->tracks = {{"Hips", {{0, 3, 0}}, {}, {}}};
    int higher = model.animator.Add(moved);

    model.animator.SetWeight(hips, 0.5f);
    model.animator.SetWeight(higher, 0.5f);
    model.animator.SetWeight(arm, 1);
    model.animator.Evaluate();
    EXPECT_NEAR(Degrees(model.hips), 20, 0.05f);
    EXPECT_NEAR(model.hips.LocalPosition().y, 2, 1e-5f);
    EXPECT_NEAR(Angle(model.arm.LocalRotation(), AxisTurn(Forward, 20)), 0, 0.05f);
    EXPECT_NEAR(Angle(model.head.LocalRotation(), AxisTurn(Up, 33)), 0, 0.05f) << "no clip moves it";

    model.animator.SetWeight(both, 1);
    model.animator.Evaluate();
    EXPECT_NEAR(Degrees(model.arm), 60, 0.05f);
    model.animator.Clear(); // removes the clips, but keeps the bones' original poses
    model.animator.SetWeight(model.animator.Add(Turning("UpperArm.L", 60, 60)), 0);
    model.animator.Evaluate();
    EXPECT_NEAR(Angle(model.arm.LocalRotation(), AxisTurn(Forward, 20)), 0, 0.05f);
}

TEST(Animation, ASwitchedOffAnimatorLeavesTheBones) {
    Model model;
    model.animator.SetWeight(model.animator.Add(Turning("Hips", 0, 90, true)), 1);
    Frame::Run(0.5);
    model.animator.SetEnabled(false);
    model.hips.SetLocalRotation(AxisTurn(Right, 5));
    Frame::Run(0.2);
    EXPECT_NEAR(Degrees(model.hips), 5, 0.01f);
    model.animator.SetEnabled(true);
    Frame::Run(0.1);
    EXPECT_NEAR(Degrees(model.hips), 54, 0.01f);
}

TEST(Animation, PosesBecomeASmoothMovement) {
    auto pose = [](float seconds, float degrees) {
        return Clip::Pose{seconds, {{"Hips", AxisTurn(Right, degrees), Vec3(0, degrees, 0)}}};
    };
    auto clip = Clip::FromPoses("nod", 2, true, {pose(0, 0), pose(0.5f, 60), pose(1, 60), pose(1.5f, -100)});
    Model model;
    model.animator.SetWeight(model.animator.Add(clip), 1);
    auto at = [&](float seconds) {
        model.animator.SetTime(0, seconds);
        model.animator.Evaluate();
        return Degrees(model.hips);
    };
    EXPECT_NEAR(at(0), 0, 0.5f);
    EXPECT_NEAR(at(0.5f), 60, 0.5f);
    EXPECT_NEAR(at(0.75f), 60, 0.5f) << "it holds";
    EXPECT_NEAR(at(1.5f), -100, 1);
    EXPECT_NEAR(model.hips.LocalPosition().y, -100, 1);

    float before = at(1.98f), speed = at(2) - before, jerk = 0;
    for (float t = 0; t < 4; t += 0.02f) { // two rounds, to cross the loop's end
        float now = at(t), next = now - before;
        if (t > 0.03f) jerk = std::max(jerk, std::abs(next - speed));
        before = now;
        speed = next;
    }
    EXPECT_LT(jerk, 3) << "degrees in a fiftieth of a second";
}

TEST(Animation, SkeletonsKnowBonesByRole) {
    Model model;
    auto& skeleton = model.root.Add<Skeleton>();
    EXPECT_EQ(skeleton.Bone(BoneRole::Hips), nullptr);
    skeleton.MapByName();
    EXPECT_EQ(skeleton.Bone(BoneRole::LeftUpperArm), &model.arm);
    EXPECT_EQ(skeleton.Bone(BoneRole::RightUpperArm), nullptr);
    skeleton.SetBone(BoneRole::UpperChest, &model.chest);
    EXPECT_EQ(skeleton.Bone(BoneRole::UpperChest), &model.chest);
    EXPECT_EQ(BoneName(BoneRole::RightLittle3), "Little3.R");
}
