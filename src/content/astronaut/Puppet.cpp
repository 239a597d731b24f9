#include "content/astronaut/Puppet.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <map>

using namespace astronaut;

namespace {

constexpr float FramesPerSecond = 30;

// Returns the Euler angles for the left hand that mirror those of the right one.
Vec3 Mirror(Vec3 turn) { return {turn.x, -turn.y, -turn.z}; }

/// The pose of an arm or leg: the directions of its two bones, and the direction in which the elbow or knee
/// bends the lower one.
struct Bent {
    Vec3 upper, lower, fold;
};
/// Returns the pose in which an arm or leg reaches to the end of `way`, or as near to it as it can, while its
/// elbow or knee points towards `out`. `upper` and `lower` are the lengths of its bones.
Bent Reaching(Vec3 way, float upper, float lower, Vec3 out) {
    Vec3 along = Normalize(way);
    float reach = Clamp(Length(way), std::abs(upper - lower) + 0.01f, (upper + lower) * 0.9995f);
    out = Normalize(ProjectOnPlane(out, along));
    float forth = (upper * upper - lower * lower + reach * reach) / (2 * reach);
    Vec3 middle = along * forth + out * std::sqrt(std::max(0.0f, upper * upper - forth * forth));
    return {Normalize(middle), Normalize(along * reach - middle), -out};
}

/// Returns the turns of both bones that bring a limb from its sculpted pose, `rest`, to the pose `now`.
std::pair<Quat, Quat> Turns(const Bent& rest, const Bent& now) {
    Vec3 restHinge = Normalize(Cross(rest.upper, rest.fold)), hinge = Normalize(Cross(now.upper, now.fold));
    return {Look(now.upper, hinge) * Inverse(Look(rest.upper, restHinge)),
            Look(now.lower, hinge) * Inverse(Look(rest.lower, restHinge))};
}

/// Returns an arm's pose from its angles. Directions are relative to the chest.
Bent AnglesOf(const Stance::Arm& arm) {
    Quat turn = AxisTurn(Right, -arm.forward) * AxisTurn(Forward, arm.aside);
    Vec3 upper = turn * -Up, fold = turn * (AxisTurn(Up, -arm.turn) * Forward);
    return {upper, AxisTurn(Cross(upper, fold), arm.elbow) * upper, fold};
}

/// The turns of a pose's bones in the model's space. `Film` computes the bones' local turns from them.
class Body {
public:
    explicit Body(const Stance& stance) {
        Quat hipsTurn = Euler(stance.hipsTurn);
        Turn("Hips", hipsTurn);
        Turn("Spine", hipsTurn * Euler(stance.back * 0.5f));
        Quat chest = hipsTurn * Euler(stance.back);
        Turn("Chest", chest);
        Turn("Neck", chest * Euler(stance.look * 0.4f));
        Turn("Head", chest * Euler(stance.look));
        hips = Hips + stance.hips;
        BendLeg(stance.right, hipsTurn, 1);
        BendLeg(stance.left, hipsTurn, -1);
        BendArm(stance.rightArm, chest, 1);
        BendArm(stance.leftArm, chest, -1);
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
        Vec3 way = ankle - hip, ahead = Euler({0, (leg.yaw * 0.6f + leg.knee) * side, 0}) * Forward;
        // If the way from the hip to the ankle is nearly level, the knee points up as well as ahead.
        if (std::abs(way.y) < 0.4f * Length(way)) ahead = ahead + Up;
        Bent rest{Normalize(LowerLeg - UpperLeg) * mirror, Normalize(Foot - LowerLeg) * mirror, -Forward};
        auto [upper, lower] =
            Turns(rest, Reaching(way, Distance(UpperLeg, LowerLeg), Distance(LowerLeg, Foot), ahead));
        Turn("UpperLeg" + end, upper);
        Turn("LowerLeg" + end, lower);
        Turn("Foot" + end, footTurn);
        Turn("Toes" + end, footTurn * AxisTurn(Right, -leg.toes));
    }

    void BendArm(const Stance::Arm& arm, Quat chest, float side) {
        Vec3 mirror(side, 1, 1);
        std::string end = side > 0 ? ".R" : ".L";
        Bent rest{Normalize(LowerArm - UpperArm) * mirror, Normalize(Hand - LowerArm) * mirror, Forward};
        Bent now = AnglesOf(arm);
        if (arm.reach != Vec3(0))
            now = Reaching(arm.reach, Distance(UpperArm, LowerArm), Distance(LowerArm, Hand),
                           {0.45f, -1, -0.1f});
        for (Vec3* way : {&now.upper, &now.lower, &now.fold}) *way = chest * (*way * mirror);
        auto [upper, lower] = Turns(rest, now);
        Turn("UpperArm" + end, upper);
        Turn("LowerArm" + end, lower);
        Turn("Hand" + end, lower * Euler(side > 0 ? arm.hand : Mirror(arm.hand)));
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
    // The point over which the foot rolls, relative to the ankle
    Vec3 pivot = pitch > 0 ? Toes - Foot : Vec3(0, -Foot.y, -0.09f);
    leg.foot = pivot - AxisTurn(Right, pitch) * pivot + Vec3(0, 0, ahead);
    leg.pitch = pitch;
    leg.toes = std::max(pitch, 0.0f);
    return leg;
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
        Body pose(at(loops && frame == clip->frames - 1 ? 0 : float(frame) / clip->framesPerSecond));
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
