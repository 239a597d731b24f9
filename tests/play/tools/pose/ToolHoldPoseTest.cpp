#include "GameParts.h"
#include "content/Content.h"
#include "content/astronaut/model/AstronautBody.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scenes.h"
#include "play/player/body/AstronautMotions.h"
#include "play/tools/pose/PoseMaths.h"
#include "play/tools/pose/VaelToolHoldPose.h"
#include "rules/tools/GameTools.h"

#include <gtest/gtest.h>

namespace {

/// The game's astronaut with a tool in their hands, at the moon's south pole: 2 km from the origin, rounding
/// errors show.
class ToolHoldPose : public testing::Test {
protected:
    static void SetUpTestSuite() { RegisterContent(); } // once for all tests, since it takes a while
    void SetUp() override {
        Frame::SetOrder(GameFrameOrder());
        model = &Resources::Load<Template>("Vael/Astronaut")->CreateInactive();
        model->SetPose({0, -2000, 0}, Euler({180, 30, 0}));
        motions = *Resources::Load<AstronautMotions>("Vael/Astronaut");
        Move(motions.idle, 0);
        hold.emplace(*model);
        hold->Calibrate();
    }
    void TearDown() override { Scenes::UnloadAll(); }

    void Move(const AstronautMotions::ClipPtr& clip, float seconds) {
        Animator& animator = model->GetOrAdd<Animator>();
        animator.Clear();
        animator.Add(clip);
        animator.SetWeight(0, 1);
        animator.SetTime(0, seconds);
        animator.Evaluate();
    }

    SceneObject& Take(const VaelToolDefinition& tool) {
        if (view) view->DestroyNow();
        view = &Resources::Load<Template>(tool.prefab)->CreateInactive(model);
        return *view;
    }

    /// How many metres the middle of a glove's fist is from a handle that runs through `point` along `axis`.
    float FromHandle(bool left, Vec3 point, Vec3 axis) const {
        VaelGloveArm arm(*model, left);
        Quat hand = arm.hand->Rotation() * arm.gripBasis;
        Vec3 palm = arm.Palm(hand * Forward, hand * Up);
        DVec3 fist = arm.middle->ExactPosition() + DVec3(palm * VaelGloveArm::FistDepth);
        SceneObject* handle = view->FindDeep("Broom_Handle"); // may lean relative to the broom's head
        SceneObject& part = handle ? *handle : *view;
        DVec3 at = PointOf(part, handle ? point - handle->LocalPosition() : point);
        return Length(ProjectOnPlane(Way(at, fist), part.DirectionToWorld(axis)));
    }
    float AboveGround(DVec3 point) const { return Dot(Way(model->ExactPosition(), point), model->UpAxis()); }

    SceneObject* model = nullptr;
    SceneObject* view = nullptr;
    AstronautMotions motions;
    std::optional<VaelToolHoldPose> hold;
};

} // namespace

TEST_F(ToolHoldPose, CarriesEveryToolInAClosedHand) {
    for (const VaelToolDefinition& tool : GameTools()) {
        for (const auto& clip : {motions.idle, motions.walk, motions.jump}) {
            for (float share : {0.0f, 0.3f, 0.7f}) {
                SCOPED_TRACE(tool.toolId + " " + clip->name);
                Move(clip, share * clip->Seconds());
                hold->Apply(tool, Take(tool), 1, 0);
                bool rolls = tool.carryHoldAxis != Vec3(0);
                EXPECT_LT(FromHandle(false, rolls ? tool.carryHold : tool.rightGrip,
                                     rolls ? tool.carryHoldAxis : tool.rightGripAxis),
                          0.002f);
                hold->Restore();
            }
        }
    }
}

TEST_F(ToolHoldPose, WorksTheGroundWithHandsOnTheHandle) {
    using Style = VaelToolDefinition::CleaningStyle;
    for (const VaelToolDefinition& tool : GameTools()) {
        if (tool.buildTool) continue;
        const auto& clip = tool.cleaningStyle == Style::Scrub ? motions.kneel : motions.sweep;
        SceneObject& held = Take(tool);
        float phase = 0;
        for (int frame = 0; frame < 300; frame++, phase += 0.12f) {
            Time::BeginFrame(1.0 / 60);
            hold->Restore();
            Move(clip, phase / (2 * Pi) * clip->Seconds());
            hold->Apply(tool, held, 1, 0);
            hold->ApplyCleaning(tool, held, phase, 1);
            if (frame < 60) continue; // until the astronaut has bent down
            SCOPED_TRACE(tool.toolId + " " + std::to_string(phase));
            EXPECT_NEAR(AboveGround(PointOf(held, tool.cleaningContact)), 0, 0.03f);
            bool sweeps = tool.cleaningStyle == Style::Sweep; // then the hands may be anywhere on the shaft
            EXPECT_LT(FromHandle(false, sweeps ? Vec3(0) : tool.rightGrip, sweeps ? Up : tool.rightGripAxis),
                      0.012f);
            if (tool.cleaningStyle != Style::Scrub)
                EXPECT_LT(FromHandle(true, sweeps ? Vec3(0) : tool.leftGrip, sweeps ? Up : tool.leftGripAxis),
                          0.012f);
        }
    }
}

TEST_F(ToolHoldPose, PutsEveryBoneBack) {
    std::vector<std::pair<SceneObject*, Quat>> before;
    for (const astronaut::Bone& bone : astronaut::Bones()) {
        SceneObject* object = model->FindDeep(bone.name);
        ASSERT_TRUE(object) << bone.name;
        before.push_back({object, object->LocalRotation()});
    }
    for (const VaelToolDefinition& tool : GameTools()) {
        SceneObject& held = Take(tool);
        hold->Apply(tool, held, 0.7f, 1);
        hold->ApplyCleaning(tool, held, 1, 0.5f);
        hold->Restore();
        for (auto& [bone, turn] : before)
            EXPECT_EQ(bone->LocalRotation(), turn) << tool.toolId << " " << bone->Name();
    }
}

TEST_F(ToolHoldPose, LeavesTheArmsAloneWithoutBlendButPlacesTheTool) {
    const VaelToolDefinition& broom = GameTools()[4];
    SceneObject& held = Take(broom);
    Quat arm = model->FindDeep("UpperArm.R")->LocalRotation();
    hold->Apply(broom, held, 0, 0);
    EXPECT_LT(Angle(model->FindDeep("UpperArm.R")->LocalRotation(), arm), 0.1f);
    Vec3 grip = model->DirectionToLocal(Way(model->ExactPosition(), PointOf(held, broom.carryHold)));
    EXPECT_LT(Distance(grip, broom.carryGrip), 0.02f);
}

TEST_F(ToolHoldPose, CarriesCapsulesMugsAndBlocks) {
    view = &Resources::Load<Template>("Vael/DustCapsule")->CreateInactive(model);
    hold->ApplyCapsule(*view, 1);
    EXPECT_LT(FromHandle(false, {0, 0.597f, 0}, Right), 0.002f);
    EXPECT_GT(AboveGround(view->ExactPosition()), 0.1f);
    hold->Restore();

    view = &SceneObject::CreateInactive("mug", model);
    hold->ApplyMug(*view, 1);
    EXPECT_LT(FromHandle(false, {-0.1f, 0.0736f, 0}, Up), 0.002f);
    hold->Restore();

    // A block is held between flat hands.
    view = &SceneObject::CreateInactive("block", model);
    view->Add<MeshRenderer>(std::make_shared<Mesh>("block", CubeMesh({0.5f, 0.4f, 0.4f})), nullptr);
    hold->ApplyBlock(*view, *view, 1);
    for (const char* name : {"Middle1.R", "Middle1.L"}) {
        Vec3 knuckle =
            view->DirectionToLocal(Way(view->ExactPosition(), model->FindDeep(name)->ExactPosition()));
        EXPECT_NEAR(std::abs(knuckle.x), 0.25f - 0.017f + VaelGloveArm::FistDepth, 0.02f) << name;
        EXPECT_NEAR(knuckle.y, 0, 0.03f) << name;
    }
}
