#include "content/astronaut/Puppet.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <map>

using namespace astronaut;

namespace {

constexpr float FramesPerSecond = 30;

Vec3 Mirror(Vec3 turn) { return {turn.x, -turn.y, -turn.z}; } // of Euler degrees

/// How an arm hangs from the chest: where its upper half points, and where the forearm folds to.
struct ArmAxes {
    Vec3 along, fold;
};
ArmAxes AxesOf(const Stance::Arm& arm) {
    Quat turn = AxisTurn(Right, -arm.forward) * AxisTurn(Forward, arm.aside);
    return {turn * -Up, turn * (AxisTurn(Up, -arm.turn) * Forward)};
}

/// A limb of two bones: the turns that bring them from the sculpted pose to these directions. It folds
/// towards `fold`.
struct Limb2 {
    Quat upper, lower;
};
Limb2 TurnLimb(Vec3 upperRest, Vec3 lowerRest, Vec3 foldRest, Vec3 upper, Vec3 lower, Vec3 fold) {
    Vec3 hingeRest = Normalize(Cross(upperRest, foldRest)), hinge = Normalize(Cross(upper, fold));
    return {Look(upper, hinge) * Inverse(Look(upperRest, hingeRest)),
            Look(lower, hinge) * Inverse(Look(lowerRest, hingeRest))};
}

/// The world turns of all bones, from which a frame's local ones follow.
class Frame {
public:
    explicit Frame(const Stance& stance) {
        Quat hipsTurn = Euler(stance.hipsTurn);
        Turn("Hips", hipsTurn);
        Turn("Spine", hipsTurn * Euler(stance.back * 0.5f));
        Quat chest = hipsTurn * Euler(stance.back);
        Turn("Chest", chest);
        Turn("Neck", chest * Euler(stance.look * 0.4f));
        Turn("Head", chest * Euler(stance.look));
        hips = Hips + stance.hips;
        BendLeg(stance.right, hipsTurn, 1), BendLeg(stance.left, hipsTurn, -1);
        BendArm(stance.rightArm, chest, 1), BendArm(stance.leftArm, chest, -1);
    }

    std::map<std::string, Quat> turns;
    Vec3 hips;

private:
    void Turn(std::string name, Quat turn) { turns[std::move(name)] = turn; }

    void BendLeg(const Stance::Leg& leg, Quat hipsTurn, float side) {
        Vec3 mirror(side, 1, 1);
        std::string end = side > 0 ? ".R" : ".L";
        Quat footTurn = Euler({leg.pitch, leg.yaw * side, 0});
        Vec3 hip = hips + hipsTurn * ((UpperLeg - Hips) * mirror), ankle = (Foot + leg.foot) * mirror;
        float a = Distance(UpperLeg, LowerLeg), b = Distance(LowerLeg, Foot);
        Vec3 way = ankle - hip, along = Normalize(way);
        float reach = Clamp(Length(way), 0.1f, (a + b) * 0.9995f);
        Vec3 ahead = Euler({0, (leg.yaw * 0.6f + leg.knee) * side, 0}) * Forward;
        if (std::abs(along.y) < 0.4f) ahead = ahead + Up; // kneeling and sitting: the knee is up or down
        Vec3 knee = Normalize(ProjectOnPlane(ahead, along));
        float forth = (a * a - b * b + reach * reach) / (2 * reach),
              out = std::sqrt(std::max(0.0f, a * a - forth * forth));
        Vec3 upper = Normalize(along * forth + knee * out),
             lower = Normalize(along * reach - along * forth - knee * out);
        Limb2 limb = TurnLimb(Normalize(LowerLeg - UpperLeg) * mirror, Normalize(Foot - LowerLeg) * mirror,
                              -Forward, upper, lower, -knee);
        Turn("UpperLeg" + end, limb.upper);
        Turn("LowerLeg" + end, limb.lower);
        Turn("Foot" + end, footTurn);
        Turn("Toes" + end, footTurn * AxisTurn(Right, -leg.toes));
    }

    void BendArm(const Stance::Arm& arm, Quat chest, float side) {
        Vec3 mirror(side, 1, 1);
        std::string end = side > 0 ? ".R" : ".L";
        ArmAxes axes = AxesOf(arm);
        Vec3 upper = chest * (axes.along * mirror), fold = chest * (axes.fold * mirror);
        Vec3 lower = AxisTurn(Cross(upper, fold), arm.elbow) * upper;
        Limb2 limb = TurnLimb(Normalize(LowerArm - UpperArm) * mirror, Normalize(Hand - LowerArm) * mirror,
                              Forward, upper, lower, fold);
        Turn("UpperArm" + end, limb.upper);
        Turn("LowerArm" + end, limb.lower);
        Turn("Hand" + end, limb.lower * Euler(side > 0 ? arm.hand : Mirror(arm.hand)));
    }
};

constexpr size_t ValueCount = sizeof(Stance) / sizeof(float);
const float* Values(const Stance& stance) { return reinterpret_cast<const float*>(&stance); }

float Slope(float before, float after) {
    return before * after <= 0 ? 0 : 2 * before * after / (before + after);
}

} // namespace

Stance::Leg Planted(float ahead, float pitch) {
    Stance::Leg leg;
    Vec3 pivot = pitch > 0 ? Toes - Foot : Vec3(0, -Foot.y, -0.09f); // seen from the ankle
    leg.foot = pivot - AxisTurn(Right, pitch) * pivot + Vec3(0, 0, ahead);
    leg.pitch = pitch;
    leg.toes = std::max(pitch, 0.0f);
    return leg;
}

Stance::Arm ReachingArm(Vec3 wrist, float turn) {
    float a = Distance(UpperArm, LowerArm), b = Distance(LowerArm, Hand);
    float reach = Clamp(Length(wrist), std::abs(a - b) + 0.01f, (a + b) * 0.999f);
    auto bend = [](float x, float y, float z) {
        return std::acos(Clamp((x * x + y * y - z * z) / (2 * x * y), -1.0f, 1.0f)) * RadiansToDegrees;
    };
    Stance::Arm arm;
    arm.turn = turn;
    arm.elbow = 180 - bend(a, b, reach);
    // Where the wrist is when the upper arm hangs down; then the upper arm turns until it is where it should
    // be.
    for (int pass = 0; pass < 30; pass++) {
        ArmAxes axes = AxesOf(arm);
        Vec3 now = axes.along * a + AxisTurn(Cross(axes.along, axes.fold), arm.elbow) * axes.along * b;
        auto pitch = [](Vec3 v) { return std::atan2(v.z, -v.y) * RadiansToDegrees; };
        auto aside = [](Vec3 v) { return std::asin(Clamp(v.x / Length(v), -1.0f, 1.0f)) * RadiansToDegrees; };
        arm.forward += WrapDegrees(pitch(wrist) - pitch(now));
        arm.aside += aside(wrist) - aside(now);
    }
    return arm;
}

Stance Eased(const std::vector<StanceKey>& keys, float seconds) {
    size_t next = 1;
    while (next + 1 < keys.size() && keys[next].seconds <= seconds) next++;
    auto key = [&](size_t i) { return Values(keys[std::min(i, keys.size() - 1)].stance); };
    auto time = [&](size_t i) { return keys[std::min(i, keys.size() - 1)].seconds; };
    size_t first = next - 1, before = first > 0 ? first - 1 : 0;
    const float *z = key(before), *a = key(first), *b = key(next), *c = key(next + 1);
    Stance result;
    float span = time(next) - time(first), t = Clamp01((seconds - time(first)) / span), t2 = t * t,
          t3 = t2 * t;
    auto rate = [&](float from, float to, float length) { return length > 0 ? (to - from) / length : 0; };
    for (size_t i = 0; i < ValueCount; i++) {
        float slopeA = Slope(rate(z[i], a[i], time(first) - time(before)), rate(a[i], b[i], span));
        float slopeB = Slope(rate(a[i], b[i], span), rate(b[i], c[i], time(next + 1) - time(next)));
        const_cast<float*>(Values(result))[i] = a[i] * (2 * t3 - 3 * t2 + 1) + b[i] * (3 * t2 - 2 * t3) +
                                                (slopeA * (t3 - 2 * t2 + t) + slopeB * (t3 - t2)) * span;
    }
    return result;
}

std::shared_ptr<const Clip> Film(std::string name, float seconds, bool loops,
                                 const std::function<Stance(float)>& at) {
    auto clip = std::make_shared<Clip>();
    clip->name = std::move(name);
    clip->loops = loops;
    clip->frames = int(std::ceil(seconds * FramesPerSecond)) + 1;
    clip->framesPerSecond = float(clip->frames - 1) / seconds;
    for (int frame = 0; frame < clip->frames; frame++) {
        ::Frame pose(at(loops && frame == clip->frames - 1 ? 0 : float(frame) / clip->framesPerSecond));
        size_t track = 0;
        std::map<std::string, Quat> turns;
        for (const Bone& bone : Bones()) {
            auto moved = pose.turns.find(bone.name);
            Quat above = bone.parent ? turns[bone.parent] : Quat(1, 0, 0, 0);
            turns[bone.name] = moved == pose.turns.end() ? above : moved->second;
            if (moved == pose.turns.end()) continue;
            if (frame == 0) clip->tracks.push_back({bone.name, {}, {}, {}});
            Clip::Track& filled = clip->tracks[track++];
            filled.rotations.push_back(Normalize(Inverse(above) * moved->second));
            if (!bone.parent) filled.positions.push_back(pose.hips);
        }
    }
    return clip;
}
