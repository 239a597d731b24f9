#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

#include <string>

namespace engine {
class Group;
class Image;
class Text;
} // namespace engine

/// Covers the window from the first frame until the player stands on the moon, so that a start never looks
/// like a standstill. Behind it the shaders are made ready and the first scene is loaded.
class StartSign final : public Component {
    COMPONENT(StartSign);

    explicit StartSign(std::string scene) : scene(std::move(scene)) {}

    static void Show(std::string scene);

    void Update();

protected:
    void OnCreated() override;

private:
    /// How far the start is, 0 to 1.
    float Progress();
    static void HideScene(bool hidden);

    std::string scene;
    float shaders = 0; ///< the share that is ready
    Ref<Group> cover;
    Ref<Image> bar;
    Ref<Text> caption;
    bool toolsAsked = false;
    float shown = 0, opacity = 1;
};
