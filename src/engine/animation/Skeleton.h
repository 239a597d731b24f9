#pragma once
#include "engine/animation/BoneRole.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Says which objects below a human model are its bones. Bones are ordinary objects: read and turn them after
/// the animation, in late updates. Sits on the model's root.
class Skeleton final : public Component {
    COMPONENT(Skeleton);

public:
    /// Takes for each role the first object below this one that has the role's name.
    void MapByName();
    void SetBone(BoneRole role, SceneObject* bone) { bones[int(role)] = bone; }

    /// Null if the model lacks it.
    SceneObject* Bone(BoneRole role) const { return bones[int(role)]; }

private:
    Ref<SceneObject> bones[int(BoneRole::Count)];
};

} // namespace engine
