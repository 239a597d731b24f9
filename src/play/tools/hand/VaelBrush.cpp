#include "play/tools/hand/VaelBrush.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/input/Cursor.h"
#include "engine/maths/Scalar.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/hand/VaelBrushDust.h"
#include "play/tools/hand/VaelDustHand.h"
#include "services/input/VaelInput.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldUpgrades.h"

namespace {

// Seconds between two strokes, and between two tries to pack a full container automatically
constexpr float StrokeInterval = 0.12f;
constexpr double PackSeconds = 1.2;
// The most seconds by which the tool moves on in one frame, and for which one stroke removes dust
constexpr float LongestFrame = 0.05f, LongestDose = 0.5f;
// Dust up to this many metres beyond the bristles already looks swept
constexpr float Fringe = 0.03f;
constexpr float Gap = 0.002f, SuitGap = 0.01f; // metres from the bristles to the ground, and to a suit
// If the next place for the head is more than this many metres away, or this far above or below the plane of
// the ground under it, the head leaps there instead of sliding.
constexpr float FarthestSlide = 1.5f, HighestSlide = 0.25f;
constexpr float SteepestTilt = 20; // degrees; a head that would tilt farther leaps, too
constexpr float Standing = 1e-5f;  // squared metres; a head that moved less has stood still
constexpr float Flat = 0.01f;      // squared length; shorter directions along the ground are ignored
// Puffs of dust for each cleaning stroke: a fixed number, and more for each metre of the head's width
constexpr int FewestPuffs = 5, PuffsPerMetre = 6;
// Per second: how fast the toothbrush follows the height of the dust, and every head the tilt of the ground
constexpr float RideRate = 14, TiltRate = 20;

constexpr Colour Ready{1, 0.69f, 0.23f, 0.9f}, Busy{1, 0.85f, 0.48f, 1}, Full{1, 0.34f, 0.27f, 0.9f};
constexpr float CrosshairAlpha = 0.85f;

/// The toothbrush's handle is on the left of its head, so the head is turned round. It also rides on the
/// dust, while all other heads rest on the ground below.
bool IsToothbrush(const VaelToolDefinition& tool) { return tool.toolId == "toothbrush"; }

/// Whether the aim has moved or turned too far for the head to slide there, as from the ground onto a
/// boulder.
bool Leaps(const GroundHit& from, const GroundHit& to) {
    Vec3 way(to.point - from.point);
    return Length(way) > FarthestSlide || std::abs(Dot(way, from.normal)) > HighestSlide ||
           Angle(from.normal, to.normal) > SteepestTilt;
}

} // namespace

void VaelBrush::OnCreated() {
    walker = Object().Get<VaelWalker>();
    inventory = Object().Get<VaelDustInventory>();
    dust = Object().Add<VaelBrushDust>();
}

void VaelBrush::OnDisabled() {
    Rest();
    if (dust) dust->Clear();
}

// The tool

void VaelBrush::Equip(ToolPtr newTool, bool refresh) {
    if (newTool == tool && !refresh) return;
    tool = std::move(newTool);
    Rest();
    if (dust) dust->Clear();
    if (!tool || !walker || !walker->viewCamera) return;
    head = {};
    direction.handleAtRight = tool->cleaningStyle == VaelToolDefinition::CleaningStyle::Scrub;
    dust->puffsPerContact = FewestPuffs + int(tool->cleaningWidth * PuffsPerMetre);
    model.Take(*tool, walker->viewCamera->Object());
    pose.Reset(*tool, model);
    pose.Raise();
}

bool VaelBrush::Warm(ToolPtr next) {
    if (!next || next->prefab.empty() || !walker || !walker->viewCamera) return false;
    warming = true;
    Equip(std::move(next));
    return true;
}

void VaelBrush::EndWarm(ToolPtr inHand) {
    if (!warming) return;
    warming = false;
    Equip(std::move(inHand), true);
}

void VaelBrush::FollowUpgrades() {
    const WorldUpgrades& upgrades = walker->world->upgrades;
    if (head.treeVersion == upgrades.TreeVersion()) return;
    PlayerId player = inventory->playerId;
    head = {tool->cleaningWidth * upgrades.CleaningWidthMultiplier(player),
            tool->cleaningDepth * upgrades.CleaningDepthMultiplier(player),
            tool->reach + upgrades.CleaningReachBonus(player), upgrades.TreeVersion()};
}

// Each frame

void VaelBrush::LateUpdate() {
    if (warming) return model.WarmDraw();
    if (!InUse()) return Rest();
    float seconds = std::min(Time::Delta(), LongestFrame);
    model.SetShown(true);
    model.ShowFill(inventory->HeldFill());
    FollowUpgrades();
    Aim();
    Decide();
    MoveHead(seconds);
    Clean(seconds);
    DrawReticle();
}

bool VaelBrush::InUse() const {
    if (!tool || !inventory || !walker || !walker->world || !walker->viewCamera || !model.Tool())
        return false;
    const auto* hand = Object().Get<VaelDustHand>();
    if (walker->handsFilledBy || (hand && hand->IsScooping())) return false;
    return HoldingBuildTool() ? walker->MayAim() : walker->MayReach();
}

/// A capsule has keys of its own, so the tool doesn't clean while the player looks at one.
bool VaelBrush::LooksAtCapsule() const {
    const auto* hands = Object().Get<VaelDustCanisterInteraction>();
    return hands && hands->HasTarget();
}

void VaelBrush::Rest() {
    target.reset();
    contact.reset();
    brushed = {};
    lastStroke.reset();
    sinceStroke = dustLift = 0;
    sweeping = pressedWhileFull = false;
    direction.Forget();
    if (tool) pose.Reset(*tool, model);
    model.SetShown(false);
    reticle.Hide();
}

void VaelBrush::Aim() {
    const SceneObject& eyes = walker->viewCamera->Object();
    target = FindGround(*walker->world, eyes.ExactPosition(), eyes.ForwardAxis(), head.reach);

    bool mayPress = Application::Focused() && Cursor::Locked() && Time::Scale() > 0;
    bool padIsFree = !ownActionOnly && !HoldingBuildTool();
    if (mayPress &&
        (VaelInput::RotationLock.KeyPressed() || (padIsFree && VaelInput::RotationLock.PadPressed())))
        direction.ToggleLock(eyes, target ? target->normal : walker->Up());
}

void VaelBrush::Decide() {
    bool uses = testSweep || (Application::Focused() && Cursor::Locked() && VaelInput::Use.Held());
    bool held = uses && !LooksAtCapsule();
    bool cleans = held && !ownActionOnly && !HoldingBuildTool(), full = inventory->IsFull();
    if (cleans)
        AimAtCrewmate();
    else
        brushed = {};
    sweeping = cleans && target && (brushed || !full);
    pressedWhileFull = cleans && full && inventory->HasContainer();
    if (held && target && full && inventory->HasContainer()) PackByItself();
}

/// A crewmate in front of the ground that the player looks at is brushed instead.
void VaelBrush::AimAtCrewmate() {
    const SceneObject& eyes = walker->viewCamera->Object();
    GroundHit hit;
    VaelRemotePlayer* found = CrewmateBrush::Find(eyes.ExactPosition(), eyes.ForwardAxis(),
                                                  target ? target->distance : head.reach, hit);
    if (found) target = hit;
    if (brushed != found) pose.Leap();
    brushed = found;
}

/// With the upgrade "Auto-Packer", a full container is packed into a capsule automatically.
void VaelBrush::PackByItself() {
    if (HoldingBuildTool() || Time::Now() < nextPacking ||
        !walker->world->upgrades.AutoPacks(inventory->playerId))
        return;
    nextPacking = Time::Now() + PackSeconds;
    auto* hands = Object().Get<VaelDustCanisterInteraction>();
    auto* sounds = Object().Get<VaelPlayerAudio>();
    if (hands && hands->TryDrop() && sounds) sounds->PlayEffect(VaelSound::Purchase, 0.35f);
}

// The head

void VaelBrush::MoveHead(float seconds) {
    std::optional<HeldToolPose::Contact> touch;
    if (sweeping) {
        touch = brushed ? TouchCrewmate(seconds) : TouchGround(seconds);
    } else {
        contact.reset();
        direction.Forget();
    }
    pose.Move(*tool, model, walker->viewCamera->Object(), touch, seconds);
    model.KeepBeforeWalls(pose.Use());
}

HeldToolPose::Contact VaelBrush::TouchGround(float seconds) {
    if (contact && Leaps(*contact, *target)) {
        contact.reset();
        pose.Leap();
    }
    Vec3 before = contact ? contact->normal : target->normal;
    contact = target;
    if (walker->world->settings.dustAffectsCollision)
        contact->point = DVec3(walker->world->dust.BedrockPoint(Vec3(target->point), contact->normal));
    // The head tilts gradually, not with a jerk at each edge between two triangles of the ground.
    contact->normal = Slerp(before, contact->normal, Ease(TiltRate, seconds));

    Vec3 normal = contact->normal;
    direction.Follow(walker->viewCamera->Object(), contact->point, normal, seconds);
    if (!IsToothbrush(*tool))
        return {contact->point + DVec3(normal * Gap), Look(direction.Forward(), normal)};
    dustLift = Lerp(dustLift, DustAround(contact->point, normal), Ease(RideRate, seconds));
    return {contact->point + DVec3(normal * (Gap + dustLift)), Look(-direction.Forward(), normal)};
}

HeldToolPose::Contact VaelBrush::TouchCrewmate(float seconds) {
    contact.reset();
    Vec3 normal = target->normal;
    direction.Follow(walker->viewCamera->Object(), target->point, normal, seconds);
    Vec3 forward = IsToothbrush(*tool) ? -direction.Forward() : direction.Forward();
    return {target->point + DVec3(normal * SuitGap), Look(forward, normal)};
}

float VaelBrush::DustHeight(DVec3 point) const { return walker->world->dust.VisibleHeight(Vec3(point)); }

/// Returns the height of the highest dust under the toothbrush and round it.
float VaelBrush::DustAround(DVec3 point, Vec3 normal) const {
    float highest = DustHeight(point);
    Vec3 aside = Normalize(ProjectOnPlane(walker->viewCamera->Object().RightAxis(), normal));
    for (int i = 0; i < 8; i++) {
        Vec3 way = AxisTurn(normal, 45 * float(i)) * aside;
        highest = std::max(highest, DustHeight(point + DVec3(way * tool->cleaningWidth)));
    }
    return highest;
}

/// The direction of the head's width, as it lies on the ground or would lie there.
Vec3 VaelBrush::Side(Vec3 normal) const {
    const SceneObject& eyes = walker->viewCamera->Object();
    Quat turn = BrushInContact() ? model.Tool()->Rotation() : Look(direction.Forward(eyes, normal), normal);
    Vec3 side = ProjectOnPlane(turn * tool->contactAxis, normal);
    return Normalize(LengthSquared(side) < Flat ? ProjectOnPlane(eyes.RightAxis(), normal) : side);
}

// Cleaning

void VaelBrush::Clean(float seconds) {
    if (brushed && pose.Down())
        crewmates.Brush(*walker->world, *brushed, *target, Side(target->normal), {head.width, head.depth},
                        *dust);
    if (!BrushInContact()) {
        lastStroke.reset();
        sinceStroke = 0;
    } else {
        sinceStroke += seconds;
        if (!lastStroke || sinceStroke >= StrokeInterval) {
            Sweep(std::max(sinceStroke, 0.001f));
            sinceStroke = 0;
        }
    }
    ShowWay();
}

/// Hands the head's path since the last stroke to the world. What the world refuses is part of the next
/// stroke.
void VaelBrush::Sweep(float seconds) {
    Vec3 point(contact->point), normal = contact->normal, right = Side(normal);
    Stroke from = lastStroke.value_or(Stroke{point, right});
    Vec3 motion = point - from.point;

    ToolStroke stroke;
    stroke.source = int(Number());
    stroke.shape = {.from = from.point,
                    .to = point,
                    .fromRight = from.right,
                    .toRight = right,
                    .push = LengthSquared(motion) > Standing ? motion
                                                             : walker->viewCamera->Object().ForwardAxis(),
                    .width = head.width,
                    .depth = head.depth,
                    .dose = tool->clearInOnePass ? 1 : std::min(seconds, LongestDose) * tool->removalRate,
                    .edge = tool->edgeWidth};
    stroke.inventory = inventory->playerId;

    Vec3 top = point;
    if (!walker->world->settings.dustAffectsCollision) top += normal * DustHeight(contact->point);
    stroke.cleaned = [brush = Ref<VaelBrush>(this), top, normal, right, motion, head = head](int cells,
                                                                                             double) {
        if (cells > 0 && brush && brush->Running() && brush->dust)
            brush->dust->EmitContact(top, normal, right, motion, head.width, head.depth);
    };
    if (!walker->world->strokes.Queue(stroke)) return;
    sweptFrom = from.point;
    lastStroke = {point, right};
}

// The world gets a stroke only every 0.12 s, and the dust takes a moment to fade. So the ground's shader
// already makes the path since the last stroke but one look swept, up to the head.
void VaelBrush::ShowWay() const {
    if (!lastStroke || !BrushInContact()) return GlobalValues().Set("_VaelBrushTo", Vec4(0));
    Vec3 to(contact->point), way = to - sweptFrom;
    Vec3 ahead = LengthSquared(way) > Standing ? Normalize(way) : direction.Forward();
    Vec3 beyond = ahead * (WorldStrokes::HeadSize(head.depth) / 2 + Fringe);
    GlobalValues().Set("_VaelBrushFrom",
                       Vec4(sweptFrom - beyond, WorldStrokes::HeadSize(head.width) / 2 + Fringe));
    GlobalValues().Set("_VaelBrushTo", Vec4(to + beyond, 1));
}

// What the player sees of their aim

float VaelBrush::HudOpacity() const {
    const auto* display = Object().Get<VaelPlayerStats>();
    return display ? display->HudOpacity() : 1;
}

void VaelBrush::DrawReticle() {
    const auto* hand = Object().Get<VaelDustHand>();
    // For capsules and trays the display shows an amber ring instead.
    bool marked = LooksAtCapsule() || (hand && hand->HasStationTarget());
    if (HoldingBuildTool() || marked) return reticle.Hide();
    const GroundHit* ground = contact ? &*contact : target ? &*target : nullptr;
    if (ground && !ground->terrain) ground = nullptr;
    Vec2 size{WorldStrokes::HeadSize(head.width), WorldStrokes::HeadSize(head.depth)};
    reticle.Draw({.world = *walker->world,
                  .camera = *walker->viewCamera,
                  .head = size,
                  .ground = ground,
                  .right = ground ? Side(ground->normal) : Vec3(0),
                  .touching = BrushInContact(),
                  .colour = OutlineColour(),
                  .opacity = HudOpacity()});
}

Colour VaelBrush::OutlineColour() const {
    if (inventory->IsFull()) return Full;
    return sweeping ? Busy : Ready;
}

std::optional<Colour> VaelBrush::Crosshair() const {
    if (reticle.Drawn() || !InUse() || walker->Building()) return {};
    return Colour{1, 1, 1, CrosshairAlpha * HudOpacity()};
}

std::optional<VaelBrush::Grips> VaelBrush::ViewModelGrips() const {
    if (!tool || !model.Tool() || !model.Tool()->Active()) return {};
    return Grips{.right = model.HandlePoint(tool->rightGrip),
                 .rightAxis = model.HandleAxis(tool->rightGripAxis),
                 .left = model.HandlePoint(tool->leftGrip),
                 .leftAxis = model.HandleAxis(tool->leftGripAxis),
                 .use = pose.Use()};
}
