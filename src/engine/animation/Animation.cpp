#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Frame.h"

namespace engine {

void Animation::Start() {
    Frame::Hook(FrameStep::Animation,
                [] { ForEachRunning<Animator>([](Animator& animator) { animator.Advance(); }); });
}

} // namespace engine
