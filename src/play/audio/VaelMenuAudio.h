#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "services/audio/VaelAudioLibrary.h"

namespace engine {
class AudioSource;
}

/// The main menu's music and the sounds of its buttons. On an object of the menu scene.
class VaelMenuAudio final : public Component {
    COMPONENT(VaelMenuAudio);

public:
    float musicVolume = 0.22f, effectsVolume = 0.8f; ///< multiplied by the player's own settings

    void Play(VaelSound sound, float gain);
    void Update();

protected:
    void OnCreated() override;

private:
    std::shared_ptr<VaelAudioLibrary> library;
    Ref<AudioSource> music, ui;
    Task<std::shared_ptr<AudioClip>> loading; ///< the music's clip
};
