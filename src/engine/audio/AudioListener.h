#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

/// The place from which sounds are heard, on a camera's object. If there are several, the one that was
/// enabled last counts. Without any, only sounds that aren't positional are heard.
class AudioListener final : public Component {
    COMPONENT(AudioListener);
};

} // namespace engine
