#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"

namespace engine {
namespace {

/// A moment of a clip: two neighbouring frames, and where it lies between them, from 0 (the first) to 1 (the
/// second).
struct Moment {
    size_t first, second;
    float share;
};

Moment Find(const Clip& clip, float seconds) {
    float length = clip.Seconds();
    if (length <= 0) return {0, 0, 0};
    float frame =
        (clip.loops ? FloorMod(seconds, length) : Clamp(seconds, 0.0f, length)) * clip.framesPerSecond;
    size_t first = std::min(size_t(frame), size_t(clip.frames) - 2);
    return {first, first + 1, frame - float(first)};
}

Vec4 Plain(Quat q) { return {q.x, q.y, q.z, q.w}; }

/// Adds a rotation to a weighted sum. q and −q are the same rotation, so this adds the one that is closer to
/// the sum.
void AddTurn(Vec4& sum, Vec4 turn, float weight) {
    sum += turn * (glm::dot(sum, turn) < 0 ? -weight : weight);
}

} // namespace

int Animator::Add(std::shared_ptr<const Clip> clip, float rate) {
    Input input{std::move(clip), 0, rate, 0, {}};
    for (const Clip::Track& track : input.clip->tracks) input.bones.push_back(FindBone(track.bone));
    inputs.push_back(std::move(input));
    return int(inputs.size()) - 1;
}

// Returns the index of a bone, or −1 if the model lacks it. A bone's pose at the first call stays its rest
// pose.
int Animator::FindBone(const std::string& path) {
    SceneObject* object = path.find('/') == path.npos ? Object().FindDeep(path) : Object().Find(path);
    if (!object) return -1;
    for (size_t i = 0; i < bones.size(); i++) {
        if (bones[i].object == object) return int(i);
    }
    bones.push_back({object, object->LocalPosition(), object->LocalScale(), object->LocalRotation()});
    return int(bones.size()) - 1;
}

void Animator::Advance() {
    float passed = unscaled ? Time::UnscaledDelta() : Time::Delta();
    for (Input& input : inputs) {
        input.time += passed * input.rate;
        if (float length = input.clip->Seconds(); input.clip->loops && length > 0)
            input.time = FloorMod(input.time, length);
    }
    Evaluate();
}

void Animator::Evaluate() {
    for (AnimatedBone& bone : bones) {
        bone.position = bone.scale = Vec3(0);
        bone.rotation = Vec4(0);
        bone.positionWeight = bone.rotationWeight = bone.scaleWeight = -1; // −1: no clip animates it
    }
    for (const Input& input : inputs) {
        Moment at = Find(*input.clip, input.time);
        for (size_t i = 0; i < input.bones.size(); i++) {
            if (input.bones[i] < 0) continue;
            const Clip::Track& track = input.clip->tracks[i];
            AnimatedBone& bone = bones[size_t(input.bones[i])];
            auto add = [&](const std::vector<Vec3>& values, Vec3& sum, float& weight) {
                if (values.empty()) return;
                weight = std::max(weight, 0.0f) + input.weight;
                if (input.weight > 0)
                    sum += Lerp(values[at.first], values[at.second], at.share) * input.weight;
            };
            add(track.positions, bone.position, bone.positionWeight);
            add(track.scales, bone.scale, bone.scaleWeight);
            if (track.rotations.empty()) continue;
            bone.rotationWeight = std::max(bone.rotationWeight, 0.0f) + input.weight;
            if (input.weight <= 0) continue;
            Vec4 turn = Plain(track.rotations[at.first]) * (1 - at.share);
            AddTurn(turn, Plain(track.rotations[at.second]), at.share);
            AddTurn(bone.rotation, turn, input.weight);
        }
    }
    for (AnimatedBone& bone : bones) {
        SceneObject* object = bone.object;
        if (!object) continue;
        Quat rotation = object->LocalRotation();
        if (bone.rotationWeight >= 0) {
            AddTurn(bone.rotation, Plain(bone.restRotation), std::max(0.0f, 1 - bone.rotationWeight));
            rotation = Normalize(Quat(bone.rotation.w, bone.rotation.x, bone.rotation.y, bone.rotation.z));
        }
        if (bone.positionWeight < 0 && bone.scaleWeight < 0) {
            object->SetLocalRotation(rotation);
            continue;
        }
        auto fill = [](Vec3 now, Vec3 sum, float weight, Vec3 rest) {
            return weight < 0 ? now : sum + rest * std::max(0.0f, 1 - weight);
        };
        object->SetLocalPose(
            fill(object->LocalPosition(), bone.position, bone.positionWeight, bone.restPosition), rotation,
            fill(object->LocalScale(), bone.scale, bone.scaleWeight, bone.restScale));
    }
}

} // namespace engine
