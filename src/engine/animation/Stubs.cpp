// Holds the places of bodies that are still being written.
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/NotBuiltYet.h"

namespace engine {

std::string_view BoneName(BoneRole) { return {}; }
void Skeleton::MapByName() {}
void Skeleton::SetBone(BoneRole role, SceneObject* bone) { bones[int(role)] = bone; }
std::shared_ptr<const Clip> Clip::FromPoses(std::string name, const std::vector<Pose>&, bool loops) {
    auto clip = std::make_shared<Clip>();
    clip->name = std::move(name), clip->loops = loops;
    return clip;
}
int Animator::Add(std::shared_ptr<const Clip> clip, float rate) {
    NOT_BUILT_YET("animation");
    inputs.push_back({std::move(clip), 0, rate, 0});
    return int(inputs.size()) - 1;
}
void Animator::Clear() { inputs.clear(); }
void Animator::Evaluate() {}
void Animation::Start() {}

} // namespace engine
