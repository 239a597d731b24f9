#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Frame.h"

namespace engine {

void Animation::Start() {
    Frame::Hook(FrameStep::Animation, [] {
        for (Component* animator : TypeOf<Animator>().running) {
            if (animator && !animator->Destroyed()) static_cast<Animator*>(animator)->Advance();
        }
    });
}

} // namespace engine
