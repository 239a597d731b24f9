#include "rules/conveyors/VaelConveyorPath.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <limits>

namespace {

// The lengths of the curve's handles, as shares of the distance between its ends. A curve that turns equally
// at both ends follows an arc of a circle; the less equal its turns, the nearer its handles are to
// `FreeHandle`. `StraightArc` is the `ArcTerm` of a curve that doesn't turn.
constexpr float FreeHandle = 0.42f, StraightArc = -0.0866666f;
constexpr float ShortestHandle = 0.2f, LongestHandle = 14; // metres
constexpr float LargestTurn = 3;                           // radians; larger turns count as this
constexpr float UnlikeTurns = 20; // degrees; if the turns at both ends differ by more, the curve is no arc

constexpr float ShapeStep = 0.05f; // metres between the places at which `Shape` measures a belt
constexpr int QuickSteps = 48;
constexpr float SmallestRoll = 0.5f; // degrees; smaller rolls are left out

/// The difference between the handles of an arc with this turn and `FreeHandle`.
float ArcTerm(float turn) {
    if (turn < 0.001f) return StraightArc;
    return float(exact::Tan(turn / 4) * 2 / 3 / exact::Sin(turn / 2)) - FreeHandle;
}

} // namespace

VaelConveyorPath::VaelConveyorPath(Vec3 start, Vec3 startDirection, Vec3 end, Vec3 endDirection, Vec3 centre,
                                   Vec3 startUp, Vec3 endUp)
    : start(start), startDirection(Normalize(startDirection)), end(end),
      endDirection(Normalize(endDirection)), centre(centre) {
    Vec3 axis = Normalize((start + end) / 2.0f - centre);
    Vec3 chord = ProjectOnPlane(end - start, axis);
    float startTurn = SignedAngle(ProjectOnPlane(this->startDirection, axis), chord, axis);
    float endTurn = SignedAngle(chord, ProjectOnPlane(this->endDirection, axis), axis);
    float turn = std::min(std::abs(startTurn + endTurn) * DegreesToRadians, LargestTurn);
    float alike = Clamp01(1 - std::abs(startTurn - endTurn) / UnlikeTurns);
    float handle =
        Clamp(Distance(start, end) * (FreeHandle + alike * ArcTerm(turn)), ShortestHandle, LongestHandle);
    startHandle = start + this->startDirection * handle;
    endHandle = end - this->endDirection * handle;

    Vec3 last = start;
    for (int i = 0; i < Samples; i++) {
        Vec3 next = Bezier(float(i + 1) / Samples);
        lengths[size_t(i) + 1] = lengths[size_t(i)] + Distance(next, last);
        last = next;
    }
    startRoll = Roll(0, startUp);
    endRoll = Roll(Length(), endUp);
}

Vec3 VaelConveyorPath::Bezier(float t) const {
    float u = 1 - t;
    return start * (u * u * u) + startHandle * (3 * u * u * t) + endHandle * (3 * u * t * t) +
           end * (t * t * t);
}

Vec3 VaelConveyorPath::Derivative(float t) const {
    float u = 1 - t;
    return (startHandle - start) * (3 * u * u) + (endHandle - startHandle) * (6 * u * t) +
           (end - endHandle) * (3 * t * t);
}

Vec3 VaelConveyorPath::SecondDerivative(float t) const {
    return (endHandle - startHandle * 2.0f + start) * (6 * (1 - t)) +
           (end - endHandle * 2.0f + startHandle) * (6 * t);
}

float VaelConveyorPath::ParameterAt(float distance) const {
    distance = Clamp(distance, 0.0f, Length());
    int low = 0, high = Samples;
    while (high - low >= 2) {
        int middle = (low + high) / 2;
        (lengths[size_t(middle)] < distance ? low : high) = middle;
    }
    float span = lengths[size_t(high)] - lengths[size_t(low)];
    float share = span > 1e-6f ? (distance - lengths[size_t(low)]) / span : 0;
    return (float(low) + share) / Samples;
}

VaelConveyorPath::Pose VaelConveyorPath::LevelFrame(float distance) const {
    float t = ParameterAt(distance);
    Pose pose{.position = Bezier(t)};
    Vec3 along = Derivative(t);
    pose.forward = Normalize(LengthSquared(along) > 1e-10f ? along : end - start);
    Vec3 out = Up(pose.position);
    Vec3 side = Cross(out, pose.forward);
    if (LengthSquared(side) < 1e-6f) side = Cross(out, startDirection); // the belt goes straight up or down
    pose.right = Normalize(side);
    pose.up = Cross(pose.forward, pose.right);
    return pose;
}

VaelConveyorPath::Pose VaelConveyorPath::Frame(float distance) const {
    Pose pose = LevelFrame(distance);
    if (startRoll == 0 && endRoll == 0) return pose;
    float share = Length() > 1e-4f ? Smoothstep(distance / Length()) : 0;
    Quat roll = AxisTurn(pose.forward, startRoll + (endRoll - startRoll) * share);
    pose.right = roll * pose.right;
    pose.up = roll * pose.up;
    return pose;
}

float VaelConveyorPath::Roll(float distance, Vec3 wantedUp) const {
    if (LengthSquared(wantedUp) < 1e-6f) return 0;
    Pose level = LevelFrame(distance);
    Vec3 across = ProjectOnPlane(wantedUp, level.forward);
    if (LengthSquared(across) < 1e-6f) return 0;
    float roll = SignedAngle(level.up, across, level.forward);
    return std::abs(roll) < SmallestRoll ? 0 : roll;
}

float VaelConveyorPath::Nearest(Vec3 point) const {
    int parts = std::max(2, int(std::ceil(4 * Length())));
    float best = 0, least = std::numeric_limits<float>::infinity();
    auto look = [&](float at) {
        if (at < 0 || at > Length()) return;
        if (float miss = LengthSquared(Point(at) - point); miss < least) {
            best = at;
            least = miss;
        }
    };
    for (int i = 0; i <= parts; i++) look(Length() * float(i) / float(parts));
    for (float step = Length() / float(parts) / 2; step > 0.005f; step /= 2) {
        float middle = best;
        look(middle - step);
        look(middle + step);
    }
    return best;
}

VaelConveyorPath::Bends VaelConveyorPath::Shape() const {
    Bends bends{.tightest = std::numeric_limits<float>::infinity()};
    int steps = std::max(2, int(std::ceil(Length() / ShapeStep)));
    float step = Length() / float(steps);
    Vec3 last = LevelFrame(0).forward; // rolls don't change the direction of travel
    for (int i = 0; i <= steps; i++) {
        Pose pose = LevelFrame(step * float(i));
        bends.steepest = std::max(bends.steepest, std::abs(90 - Angle(pose.forward, Up(pose.position))));
        float turn = i > 0 ? Angle(pose.forward, last) * DegreesToRadians : 0;
        if (turn > 1e-4f) bends.tightest = std::min(bends.tightest, step / turn);
        last = pose.forward;
    }
    return bends;
}

VaelConveyorPath::Bends VaelConveyorPath::QuickShape() const {
    Bends bends{.tightest = std::numeric_limits<float>::infinity()};
    for (int i = 0; i <= QuickSteps; i++) {
        float t = float(i) / QuickSteps;
        Vec3 along = Derivative(t);
        float speed = engine::Length(along);
        if (speed < 1e-5f) continue;
        bends.steepest = std::max(bends.steepest, std::abs(90 - Angle(along, Up(Bezier(t)))));
        float curvature = engine::Length(Cross(along, SecondDerivative(t))) / (speed * speed * speed);
        if (curvature > 1e-6f) bends.tightest = std::min(bends.tightest, 1 / curvature);
    }
    return bends;
}

bool VaelConveyorPath::Carries(Vec3 point, float& distance) const {
    distance = Nearest(point);
    Pose pose = Frame(distance);
    Vec3 off = point - pose.position;
    float above = Dot(off, pose.up);
    return std::abs(Dot(off, pose.right)) < 0.42f && above > -0.12f && above < 0.45f &&
           std::abs(Dot(off, pose.forward)) < 0.3f;
}
