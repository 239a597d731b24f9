#include "play/dev/VaelDemoCrew.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/LocalPlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr uint64_t FirstId = 76561190000000001; // no real player has such an id
constexpr float RestBetweenJumps = 0.6f;        // seconds
constexpr double ShortestWay = 0.5;             // metres; actors with a shorter path stand still
// Metres: how high vehicles are placed above the ground, and the greatest depth and the soft edge of the
// strip that they sweep
constexpr float VehicleLift = 0.03f, DeepestDeck = 0.5f, DeckEdge = 0.08f;
constexpr uint8_t ToolFill = 115, HopperFill = 128; // how full they are shown, of 255

/// The tool that others see in the crewmate's hand.
SceneObject* HeldTool(const VaelPlayerVisual& visual) {
    if (!visual.animator) return nullptr;
    for (SceneObject* child : visual.animator->Object().Children())
        if (child->ActiveSelf() && child->Name() == "Held tool - third person") return child;
    return nullptr;
}

/// Where a crewmate is in an endless series of jumps, with short rests between them.
struct Hop {
    float height = 0, speed = 0;
    bool inAir = false;

    Hop() = default;
    Hop(const VaelSettings& settings, float seconds) {
        float launch = std::sqrt(2 * settings.gravity * settings.jumpHeight);
        float flight = 2 * launch / settings.gravity;
        float time = std::fmod(seconds, flight + RestBetweenJumps);
        if (time >= flight) return;
        height = launch * time - settings.gravity * time * time / 2;
        speed = launch - settings.gravity * time;
        inAir = true;
    }
};

} // namespace

void VaelDemoCrew::StageAround() {
    Clear();
    const auto& player = *Object().Get<VaelWalker>();
    Vec3 seen = player.viewCamera ? player.viewCamera->Object().ForwardAxis() : player.Heading();
    MoonPlace here(player.Object().ExactPosition(), seen);
    auto at = [&](float right, float ahead) { return here.Offset({right, 0, ahead}); };
    Vec3 right = here.Right();
    Add({.name = "Mia",
         .look = FakeCrewmate::Look(7, 1, 5),
         .tool = "household_broom",
         .act = Act::Clean,
         .from = at(-2.2f, 4.5f),
         .to = at(-2.2f, 4.5f),
         .facing = here.ahead - right * 0.4f});
    Add({.name = "Leo",
         .look = FakeCrewmate::Look(4, 3, 8),
         .tool = "extra_wide_broom",
         .act = Act::Clean,
         .from = at(2.8f, 6),
         .to = at(2.8f, 6),
         .facing = here.ahead + right * 0.2f});
    Add({.name = "Sam",
         .look = FakeCrewmate::Look(2, 6, 2),
         .tool = "wide_broom",
         .act = Act::Carry,
         .from = at(5, 3),
         .to = at(6, 12),
         .speed = 1.6f});
    Add({.name = "Ava",
         .look = FakeCrewmate::Look(5, 9, 0),
         .tool = "household_broom",
         .act = Act::Drive,
         .from = at(-7, 14),
         .to = at(9, 14),
         .speed = 2.2f});
}

void VaelDemoCrew::Add(const Role& role) {
    static uint64_t next = FirstId; // each id is used once, since the world joins strokes with the same id
    if (!WorldOf(*this) || !WorldOf(*this)->ground.Ready()) return;
    Member& member = members.emplace_back(Member{role, {*WorldOf(*this), next++, role.name, role.look}});
    if (role.act == Act::Drive) {
        member.body.pose.vehicle = StorageId(Format("demo/{}", member.body.Avatar()->NetId()));
        WorldOf(*this)->Object().Get<VaelFleet>()->Lend(
            member.body.pose.vehicle, role.vehicle,
            FakeCrewmate::Ground(*WorldOf(*this), role.from, Vec3(role.to - role.from)));
    }
    Step(member, 0);
}

void VaelDemoCrew::Dismiss(Member& member) const {
    auto* fleet = WorldOf(*this) ? WorldOf(*this)->Object().Get<VaelFleet>() : nullptr;
    if (fleet) fleet->Remove(member.body.pose.vehicle);
    member.body.Leave();
}

void VaelDemoCrew::Clear() {
    for (Member& member : members) Dismiss(member);
    members.clear();
}

void VaelDemoCrew::Update() {
    if (!WorldOf(*this)) return Clear();
    std::erase_if(members, [this](Member& member) {
        if (member.body.Avatar()) return false;
        Dismiss(member);
        return true;
    });
    for (Member& member : members) Step(member, Time::Delta());
}

void VaelDemoCrew::Step(Member& member, float seconds) const {
    const Role& role = member.role;
    FakeCrewmate& body = member.body;
    bool drives = role.act == Act::Drive;
    Hop hop;
    if (role.act == Act::Jump) {
        member.jumped += seconds;
        hop = Hop(WorldOf(*this)->settings, member.jumped);
    }
    bool moves = role.act != Act::Stand && (role.act != Act::Jump || hop.inAir);

    // Along the path, to and fro
    DVec3 way = role.to - role.from, place = role.from;
    double length = glm::length(way);
    Vec3 facing = role.facing, velocity(0);
    if (length > ShortestWay && role.act != Act::Stand) {
        if (moves) member.travelled += role.speed * seconds;
        double along = std::fmod(double(member.travelled), 2 * length);
        bool back = along > length;
        place += way * ((back ? 2 * length - along : along) / length);
        facing = Vec3(back ? -way : way);
        if (moves) velocity = Normalize(facing) * role.speed;
    }
    MoonPlace ground = FakeCrewmate::Ground(*WorldOf(*this), place, facing);
    auto flag = [](bool on, int bit) { return uint8_t(on ? bit : 0); };
    body.pose.flags = uint8_t(flag(!hop.inAir, CrewPose::Grounded) | flag(drives, CrewPose::Mounted) |
                              flag(role.act == Act::Clean, CrewPose::Cleaning) |
                              flag(role.act == Act::Carry, CrewPose::Carrying));
    body.pose.tool = drives ? "" : role.tool;
    body.pose.toolFill = ToolFill;
    velocity = ProjectOnPlane(velocity, ground.up);
    body.Stand(ground, velocity + ground.up * hop.speed, hop.height);
    if (drives) {
        body.pose.driven.fill = HopperFill;
        body.pose.driven.flags = uint8_t(VehicleState::Grounded | VehicleState::Cleaning |
                                         flag(role.lights, VehicleState::Lights));
        MoonPlace wheels = ground;
        wheels.position = ground.Offset({0, VehicleLift, 0});
        body.Drive(wheels, velocity);
    }
    body.Tell();
    AstronautState& shown = body.Avatar()->Object().Get<VaelPlayerVisual>()->state;
    // The capsule in their hand isn't in the world, so its looks come from the role.
    shown.cargo = role.cargo;
    shown.capsuleFill = role.capsuleFill;

    if (role.act == Act::Clean) return SweepWithTool(member);
    if (drives) SweepWithVehicle(member, ground);
}

void VaelDemoCrew::SweepWithTool(Member& member) const {
    const auto& visual = *member.body.Avatar()->Object().Get<VaelPlayerVisual>();
    const SceneObject* held = HeldTool(visual);
    const ToolPtr& tool = visual.state.tool;
    if (!held || !tool) return member.body.Lift();
    MoonPlace contact =
        FakeCrewmate::Ground(*WorldOf(*this), DVec3(held->PointToWorld(tool->cleaningContact)), Forward);
    Vec3 right = Normalize(ProjectOnPlane(held->DirectionToWorld(tool->contactAxis), contact.up));
    if (right == Vec3(0)) right = visual.Object().RightAxis();
    member.body.Sweep(contact.position, right,
                      {tool->cleaningWidth, tool->cleaningDepth, tool->edgeWidth,
                       tool->clearInOnePass ? 0 : tool->removalRate});
}

void VaelDemoCrew::SweepWithVehicle(Member& member, const MoonPlace& place) const {
    const auto* vehicle = VaelPrototypeCatalog::Vehicle(member.role.vehicle);
    if (!vehicle || vehicle->work != VaelPrototypeCatalog::Work::Clean) return;
    member.body.Sweep(place.position, place.Right(),
                      {vehicle->width, std::min(vehicle->depth, DeepestDeck), DeckEdge});
}
