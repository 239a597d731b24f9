#include "play/map/landmarks/VaelLunarSite.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "play/map/landmarks/VaelLandmarkInteraction.h"
#include "rules/map/LandmarkGround.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"

namespace {

constexpr float Sink = 0.03f, StakeSink = 0.08f; // metres that site and stake are sunk into the ground
constexpr float StakeHeight = 1.3f, HeadAbove = 0.3f;
// How far the stake comes out before the survey is done, as a value of `risen`
constexpr float HeldRise = 0.85f;
constexpr float RiseSeconds = 0.5f;
constexpr float StakeLean = 5; // degrees by which the stake leans at most, on a slope

} // namespace

void VaelLunarSite::SetUp(VaelWorld& of, int landmark) {
    world = of;
    const VaelLandmark& site = VaelLandmarks::All()[size_t(landmark)];
    const VaelTerrain& terrain = *world->ground.Terrain();
    Vec3 direction = world->landmarks.Direction(landmark);
    auto drawn = [&](Vec3 at) { return Normalize(at) * world->ground.MeshGround(Normalize(at)); };
    auto ground = landmark_ground::FootprintPlane(drawn, direction, site.radius);
    Vec3 ahead = landmark_ground::Heading(direction, landmark_ground::TurnOf(site));
    Object().SetPose(DVec3(ground.centre + ground.up * (ground.low - Sink)),
                     Look(ProjectOnPlane(ahead, ground.up), ground.up));

    Vec3 beside = landmark_ground::StakeDirection(site, direction, terrain.settings.radius);
    stakeFoot = DVec3(drawn(beside));
    Vec3 slope = terrain.Normal(beside);
    stakeUp = Slerp(beside, slope, StakeLean / std::max(Angle(beside, slope), StakeLean));
    raised = world->landmarks.IsRaised(landmark);
    risen = raised ? 1 : 0;
    ShowStake();
    if (SomebodyInside()) MakeSolid(false);
}

DVec3 VaelLunarSite::Head() const { return stakeFoot + DVec3(stakeUp * (StakeHeight + HeadAbove)); }

void VaelLunarSite::ShowStake() {
    if (risen > 0 && !stake) {
        auto model = Resources::Load<Template>(std::string(VaelLandmarks::SiteModelPath) +
                                               VaelLandmarks::SiteStakeModel);
        stake = model->Create(&Object());
        stake->SetRotation(Look(Vec3(stakeFoot - Object().ExactPosition()), stakeUp));
    }
    if (!stake) return;
    stake->SetActive(risen > 0);
    float depth = StakeHeight * (1 - Smoothstep(risen)) + StakeSink;
    stake->SetPosition(stakeFoot - DVec3(stakeUp * depth));
}

void VaelLunarSite::Update() {
    if (!solid && !SomebodyInside()) MakeSolid(true);
    float target = raised ? 1 : HeldRise * Object().Get<VaelLandmarkInteraction>()->Progress();
    if (risen == target) return;
    risen = MoveTowards(risen, target, Time::Delta() / RiseSeconds);
    ShowStake();
}

/// Whether a player, a vehicle or anything else that physics moves is inside the site's parts. In an older
/// world it may have been left here before there was a site.
bool VaelLunarSite::SomebodyInside() const {
    return std::ranges::any_of(Object().AllInChildren<BoxCollider>(), [](BoxCollider* part) {
        const SceneObject& at = part->Object();
        auto box =
            QueryShape::Box(DVec3(at.PointToWorld(part->Centre())), part->Size() / 2.0f, at.Rotation());
        return Overlaps(box, {.layers = ~0u},
                        [](const Collider& collider) { return collider.AttachedBody() != nullptr; });
    });
}

void VaelLunarSite::MakeSolid(bool on) {
    solid = on;
    for (BoxCollider* part : Object().AllInChildren<BoxCollider>()) part->SetEnabled(on);
}
