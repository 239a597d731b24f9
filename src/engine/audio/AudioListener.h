#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

/// The ears, on a camera's object. The one that was enabled last hears; without any, only flat sounds are
/// heard.
class AudioListener final : public Component {
    COMPONENT(AudioListener);
};

} // namespace engine
