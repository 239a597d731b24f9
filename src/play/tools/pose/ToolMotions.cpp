// How an astronaut sweeps, pushes and scrubs with the tool in their hands.
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/tools/pose/PoseMaths.h"
#include "play/tools/pose/VaelToolHoldPose.h"

namespace {

// Metres and degrees, unless stated otherwise. `SweepHands` and `PushHands` are measured to the right, up and
// ahead from the middle between the shoulders.
constexpr float AboveSurface = 0.012f; // height above the ground of a tool's head, until `Place` corrects it
constexpr Vec3 ScrubBend{1.2f, 0.1f, 0.3f};

constexpr Vec3 SweepHands{0.02f, -0.47f, 0.32f};
// The middle of the sweep, to the right of straight ahead, and how far it goes to either side of that.
constexpr float SweepAim = 12, SweepArc = 16;
constexpr float TopMargin = 0.05f; // from the top of the tool to the upper hand
constexpr float GloveSpan = 0.11f; // from the upper hand to the lower one

constexpr Vec3 PushHands{0, -0.42f, 0.36f};
constexpr float PushStroke = 0.07f;

// Where a hand that holds a brush by its handle begins to scrub: to the right of the astronaut's root, above
// the ground (less for a very short handle), and ahead of the root.
constexpr Vec3 ScrubGlove{0.47f, 0.13f, 0.42f};
// The same for a hand with the brush in its palm, from the right shoulder. The height isn't used.
constexpr Vec3 PalmGlove{0.04f, 0, 0.06f};
// The place where the hand scrubs moves by this much, and then back, so that the hand doesn't stay on one
// spot.
constexpr Vec3 ScrubWander{-0.11f, 0, 0.12f};
// That move takes `ScrubWanderSeconds`, and the move back takes as long. The hand makes circles with the
// radius `ScrubCircle`. A handle points `ScrubToe` to the left of straight ahead. A hand with the brush in
// its palm closes by `PalmCurl`, where 1 is a fist.
constexpr float ScrubWanderSeconds = 6, ScrubCircle = 0.05f, ScrubToe = 10, PalmCurl = 0.3f;
constexpr float PalmTool = 0.12f; // a tool that is shorter from grip to head lies in the palm
// The back bows by `BowSpeed` per second, and by at most `MostBow`. A handle is tilted by at most `MostTilt`
// towards a hand that stays too high.
constexpr float BowSpeed = 90, MostBow = 55, MostTilt = 30;
constexpr float HelmetClear = 0.27f + 0.2f; // least height of the helmet's centre above the ground

/// Returns the rotation that looks along `forward`; `up` needn't be at a right angle to it.
Quat Frame(Vec3 forward, Vec3 up) { return Look(forward, ProjectOnPlane(up, forward)); }

/// Returns how many degrees a back must bow about its lowest joint to lower a point to the height `limit`.
/// The point is now `x` above that joint and `z` ahead of it; `limit` is measured from the joint, too. None
/// if the point is low enough already.
std::optional<float> BowUntil(float x, float z, float limit) {
    float arm = std::sqrt(x * x + z * z);
    if (x <= limit || arm < 1e-4f) return std::nullopt;
    return (std::acos(Clamp(limit / arm, -1.0f, 1.0f)) - std::atan2(z, x)) * RadiansToDegrees;
}

} // namespace

void VaelToolHoldPose::ApplyCleaning(const VaelToolDefinition& tool, SceneObject& view, float phase,
                                     float weight) {
    if (!right.Valid() || !chest || weight <= 0) return;
    float sine = std::sin(phase), cosine = std::cos(phase);
    switch (tool.cleaningStyle) {
    case VaelToolDefinition::CleaningStyle::Push:
        return Push(tool, view, sine, weight);
    case VaelToolDefinition::CleaningStyle::Scrub:
        return Scrub(tool, view, {sine, cosine}, weight);
    default:
        return Sweep(tool, view, sine, weight);
    }
}

// Placing the hands and the tool

VaelToolHoldPose::Surface VaelToolHoldPose::Ground(DVec3 near) const {
    if (probe) {
        if (std::optional<Surface> found = probe(near)) {
            Vec3 normal = Normalize(found->normal);
            return {found->point + DVec3(normal * AboveSurface), normal};
        }
    }
    Vec3 up = root->UpAxis();
    return {near + DVec3(up * (Dot(Way(near, root->ExactPosition()), up) + AboveSurface)), up};
}

DVec3 VaelToolHoldPose::FromShoulders(Vec3 offset, Quat& facing) const {
    Vec3 up = root->UpAxis(),
         side = ProjectOnPlane(left.upper ? Way(*left.upper, *right.upper) : Vec3(0), up);
    facing = LengthSquared(side) > 1e-6f ? Look(Cross(Normalize(side), up), up) : root->Rotation();
    DVec3 middle = left.upper ? (left.upper->ExactPosition() + right.upper->ExactPosition()) * 0.5
                              : right.upper->ExactPosition();
    return middle + DVec3(facing * offset);
}

/// Returns where a broom's pivot lies when the hands point the broom along `aim`. Lowers `hands` that are too
/// high.
DVec3 VaelToolHoldPose::PlaceHead(DVec3& hands, Vec3 aim, const Broom& broom, Surface& surface) const {
    // The greatest height of the hands above the pivot, as a share of their distance from it
    constexpr float Steepest = 0.96f;
    DVec3 head = hands + DVec3(aim * 0.5f);
    for (int pass = 0; pass < 2; pass++) {
        surface = Ground(head);
        float height = Dot(Way(surface.point, hands), surface.normal) - broom.height,
              highest = Steepest * broom.length;
        if (height > highest) {
            hands -= DVec3(surface.normal * (height - highest));
            height = highest;
        }
        Vec3 ahead = Normalize(ProjectOnPlane(aim, surface.normal));
        head =
            hands + DVec3(ahead * std::sqrt(std::max(0.0f, broom.length * broom.length - height * height)) -
                          surface.normal * height);
    }
    surface = Ground(head);
    return head;
}

/// Moves the tool towards a pose, by the share `weight`, with its lowest point just above the surface.
void VaelToolHoldPose::Place(SceneObject& view, DVec3 position, Quat rotation, const Surface& surface,
                             float weight) {
    constexpr float Gap = 0.004f, MostLift = 0.15f;
    if (const Bounds& box = Measure(view).box; !box.Empty()) {
        float lowest = 1e9f;
        for (int corner = 0; corner < 8; corner++) {
            Vec3 at(corner & 1 ? box.high.x : box.low.x, corner & 2 ? box.high.y : box.low.y,
                    corner & 4 ? box.high.z : box.low.z);
            lowest = std::min(
                lowest, Dot(surface.normal, Way(surface.point, position) + rotation * (at * view.Scale())));
        }
        position += DVec3(surface.normal * Clamp(Gap - AboveSurface - lowest, -MostLift, MostLift));
    }
    view.SetPose(view.ExactPosition() + (position - view.ExactPosition()) * double(Clamp01(weight)),
                 Slerp(view.Rotation(), rotation, weight));
}

// Brooms, in both hands

DVec3 VaelToolHoldPose::Broom::Point(Vec3 onHandle) const {
    return held.handle ? PointOf(*held.handle, onHandle - held.joint) : PointOf(view, onHandle);
}
Vec3 VaelToolHoldPose::Broom::Axis() const { return (held.handle ? *held.handle : view).UpAxis(); }

VaelToolHoldPose::Broom VaelToolHoldPose::BroomOf(const VaelToolDefinition& tool, SceneObject& view,
                                                  float handsAt) {
    constexpr float Shortest = 0.2f;
    const Held& held = Measure(view);
    float scale = view.Scale().y;
    Vec3 pivot = held.handle ? held.joint : tool.cleaningContact;
    return {view, held, pivot, scale * (pivot.y - tool.cleaningContact.y),
            std::max(Shortest, scale * (handsAt - pivot.y))};
}

/// Puts the broom's head on the ground where the hands aim it, and leans the handle towards the hands. The
/// head's width runs along `width`, or straight away from the hands if `width` is none.
VaelToolHoldPose::Surface VaelToolHoldPose::PlaceBroom(const Broom& broom, DVec3 hands, Vec3 aim,
                                                       std::optional<Vec3> width, float weight) {
    Surface surface;
    DVec3 pivot = PlaceHead(hands, aim, broom, surface);
    Vec3 shaft = Normalize(Way(pivot, hands)),
         across = width.value_or(Normalize(ProjectOnPlane(-shaft, surface.normal)));
    Quat leaning = Look(Cross(across, shaft), shaft);
    Quat turn = broom.held.handle ? Look(Cross(across, surface.normal), surface.normal) : leaning;
    Place(broom.view, pivot - DVec3(turn * (broom.pivot * broom.view.Scale())), turn, surface, weight);
    if (SceneObject* handle = broom.held.handle)
        handle->SetRotation(Slerp(broom.view.Rotation(), leaning, weight));
    return surface;
}

/// Both hands hold the shaft, and the head moves in an arc in front of the feet.
void VaelToolHoldPose::Sweep(const VaelToolDefinition& tool, SceneObject& view, float swing, float weight) {
    const Bounds& box = Measure(view).box;
    float upperHold = (box.Empty() ? tool.rightGrip.y + 0.2f : box.high.y) - TopMargin,
          lowerHold = upperHold - GloveSpan;
    Broom broom = BroomOf(tool, view, (upperHold + lowerHold) / 2);
    Quat facing;
    DVec3 hands = FromShoulders(SweepHands, facing);
    Vec3 aim = AxisTurn(root->UpAxis(), SweepAim + swing * SweepArc) * facing * Forward;
    Surface surface = PlaceBroom(broom, hands, aim, std::nullopt, weight);

    auto hold = [&](VaelGloveArm& arm, float height) {
        return Grip(
            arm, {.at = broom.Point({0, height, 0}), .across = broom.Axis(), .roll = true, .bend = FrontBend},
            weight);
    };
    Vec3 missing = hold(right, lowerHold);
    view.SetPosition(view.ExactPosition() - DVec3(ProjectOnPlane(missing, surface.normal) * weight));
    if (left.Valid()) hold(left, upperHold);
}

/// The tool moves straight ahead and back, with both hands over its bar.
void VaelToolHoldPose::Push(const VaelToolDefinition& tool, SceneObject& view, float swing, float weight) {
    Vec3 ahead = root->ForwardAxis(), aside = root->RightAxis();
    Broom broom = BroomOf(tool, view, (tool.rightGrip.y + tool.leftGrip.y) / 2);
    Quat facing;
    DVec3 hands = FromShoulders(PushHands, facing) + DVec3(ahead * (PushStroke * swing));
    Surface surface = PlaceBroom(broom, hands, ahead, aside, weight);

    auto hold = [&](VaelGloveArm& arm, Vec3 grip) {
        return Grip(arm,
                    {.at = broom.Point(grip),
                     .across = arm.left ? aside : -aside,
                     .palm = -surface.normal,
                     .bend = FrontBend},
                    weight);
    };
    Vec3 missing = hold(right, tool.rightGrip);
    view.SetPosition(view.ExactPosition() - DVec3(ProjectOnPlane(missing, surface.normal) * weight));
    if (left.Valid() && LengthSquared(tool.leftGripAxis) > 1e-4f) hold(left, tool.leftGrip);
}

// Scrubbing: on the knees, the right hand in small circles, with a bowed back

void VaelToolHoldPose::Scrub(const VaelToolDefinition& tool, SceneObject& view, Vec2 circle, float weight) {
    Vec3 scale = view.Scale(), aside = root->RightAxis();
    Vec3 toGrip = (tool.rightGrip - tool.cleaningContact) * scale;
    float length = Length(toGrip);
    bool inPalm = length < PalmTool;
    scrubbing = weight >= 0.99f ? scrubbing + Time::Delta() : 0;

    // Where the hand works
    float wander = (1 - std::cos(Pi * scrubbing / ScrubWanderSeconds)) / 2;
    Vec3 work = ScrubGlove;
    if (inPalm) {
        Vec3 shoulder = root->DirectionToLocal(Way(*root, *right.upper));
        work = {shoulder.x + PalmGlove.x, 0, shoulder.z + PalmGlove.z};
    }
    DVec3 near = PointOf(*root, work + ScrubWander * wander + Vec3(circle.x, 0, circle.y) * ScrubCircle);
    Surface surface = Ground(near);
    DVec3 spot = surface.point + DVec3(ProjectOnPlane(Way(surface.point, near), surface.normal));
    float lift = inPalm ? length : std::min(ScrubGlove.y, 0.9f * length);
    DVec3 grip = spot + DVec3(surface.normal * lift), headAt = spot;
    if (!inPalm) {
        Vec3 toe = Normalize(
            ProjectOnPlane(AxisTurn(root->UpAxis(), -ScrubToe) * root->ForwardAxis(), surface.normal));
        headAt += DVec3(toe * std::sqrt(std::max(0.0f, length * length - lift * lift)));
    }
    surface = Ground(headAt);
    Quat turn = inPalm ? Frame(-aside, surface.normal) * Inverse(Frame(tool.rightGripAxis, Up))
                       : Frame(Way(headAt, grip), surface.normal) * Inverse(Frame(toGrip, Up));

    bow = MoveTowards(bow, BowFor(grip, surface.normal, aside, 0.95f * ArmReach(right)),
                      BowSpeed * Time::Delta());
    if (spine) {
        Remember(spine);
        spine->SetRotation(AxisTurn(aside, bow * weight) * spine->Rotation());
    }
    Place(view, headAt - DVec3(turn * (tool.cleaningContact * scale)), turn, surface, weight);

    auto hold = [&] {
        DVec3 at = PointOf(view, tool.rightGrip);
        Vec3 across = view.DirectionToWorld(tool.rightGripAxis);
        if (inPalm)
            return Grip(right,
                        {.at = at,
                         .across = across,
                         .palm = view.DirectionToWorld(tool.rightGripPalm),
                         .bend = ScrubBend,
                         .fist = PalmCurl},
                        weight);
        return Grip(right,
                    {.at = at,
                     .across = across,
                     .roll = true,
                     .bend = ScrubBend,
                     .thumb = Way(at, PointOf(view, tool.cleaningContact))},
                    weight);
    };
    Vec3 missing = hold();
    float below = Dot(missing, surface.normal);
    // If the hand stays too high, the handle rises to it while the head stays on the ground.
    if (!inPalm && below < -0.005f) {
        DVec3 contact = PointOf(view, tool.cleaningContact);
        Vec3 handle = Way(contact, PointOf(view, tool.rightGrip));
        Quat rise =
            RotateTowards(Quat(1, 0, 0, 0), FromTo(handle, handle - surface.normal * below), MostTilt);
        rise = Slerp(Quat(1, 0, 0, 0), rise, weight);
        view.SetPose(contact + DVec3(rise * Way(contact, view.ExactPosition())), rise * view.Rotation());
        missing = hold();
    }
    view.SetPosition(view.ExactPosition() - DVec3(ProjectOnPlane(missing, surface.normal) * weight));
}

/// Returns how many degrees the astronaut bows to reach a grip, limited so that their helmet stays off the
/// ground.
float VaelToolHoldPose::BowFor(DVec3 grip, Vec3 ground, Vec3 side, float reach) const {
    if (!spine) return 0;
    Vec3 ahead = Cross(side, ground);
    DVec3 pivot = spine->ExactPosition();
    float height = Dot(Way(grip, pivot), ground);
    auto until = [&](DVec3 point, float aboveGrip) {
        Vec3 way = Way(pivot, point);
        return BowUntil(Dot(way, ground), Dot(way, ahead), aboveGrip - height);
    };
    DVec3 shoulder = right.upper->ExactPosition();
    float across = Length(ProjectOnPlane(Way(grip, shoulder), ground));
    float wanted = until(shoulder, std::sqrt(std::max(0.0f, reach * reach - across * across))).value_or(0);
    if (head) {
        float aboveGround = Dot(Way(Ground(grip).point, grip), ground) + AboveSurface;
        wanted = std::min(wanted, until(PointOf(*head, helmetLocal), HelmetClear - aboveGround).value_or(0));
    }
    return Clamp(wanted, 0.0f, MostBow);
}
