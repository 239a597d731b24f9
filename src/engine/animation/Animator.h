#pragma once
#include "engine/animation/Clip.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {

/// Plays clips on the bones below its object, mixed by weight, each frame between the updates and the late
/// updates. Only bones that its clips animate are written. Disabled, it leaves the bones as they are. The
/// object itself stays where the game puts it.
class Animator final : public Component {
    COMPONENT(Animator);

public:
    /// Adds a clip with weight 0 and returns its number, counted from 0.
    int Add(std::shared_ptr<const Clip> clip, float rate = 1);
    void Clear() { inputs.clear(); }

    /// Weights should add up to 1. Where a bone's clips add up to less, because another clip leaves the bone
    /// out, the rest comes from the pose that it had before it was first animated.
    void SetWeight(int clip, float weight) { inputs[size_t(clip)].weight = weight; }
    float Weight(int clip) const { return inputs[size_t(clip)].weight; }
    /// 1 is the clip's own speed, 0 stands still, negative runs backwards.
    void SetRate(int clip, float rate) { inputs[size_t(clip)].rate = rate; }
    void SetTime(int clip, float seconds) { inputs[size_t(clip)].time = seconds; }
    float Time(int clip) const { return inputs[size_t(clip)].time; }
    const Clip& ClipOf(int clip) const { return *inputs[size_t(clip)].clip; }

    /// Lets the animation run on while the game is paused.
    void SetUnscaled(bool on) { unscaled = on; }

    /// Poses the bones now, without letting time pass.
    void Evaluate();

    // For `Animation`
    void Advance();

private:
    struct Input {
        std::shared_ptr<const Clip> clip;
        float weight = 0, rate = 1, time = 0;
        std::vector<int> bones; ///< the index of each track's bone in the animator's `bones`, or −1
    };
    struct AnimatedBone {
        Ref<SceneObject> object;
        Vec3 restPosition, restScale;
        Quat restRotation;
        // The weighted sums of all clips, and the sums of their weights
        Vec3 position, scale;
        Vec4 rotation;
        float positionWeight, rotationWeight, scaleWeight;
    };
    int FindBone(const std::string& path);

    std::vector<Input> inputs;
    std::vector<AnimatedBone> bones;
    bool unscaled = false;
};

} // namespace engine
