#pragma once
#include "Game.h"

#include "engine/scene/SceneObject.h"
#include "play/audio/VaelBrushSound.h"
#include "play/audio/VaelSweepVoice.h"
#include "services/audio/VaelAudioLibrary.h"
#include "services/crew/PlayerId.h"
#include <array>
#include <optional>
#include <string>

class VaelWorld;

/// Plays the sounds that the local player makes, and others that come from no particular place, which any
/// part of the game can play with `PlayEffect`. On the player's object. Silent while the game is heard from
/// another camera than the player's.
class VaelPlayerAudio final : public Component {
    COMPONENT(VaelPlayerAudio);

public:
    float musicVolume = 0.18f, effectsVolume = 0.7f; ///< multiplied by the player's own settings

    /// Plays a sound, unless the same one has played a moment ago. Sounds of the interface also play while
    /// the game is paused.
    void PlayEffect(VaelSound sound, float gain = 1);
    bool OwnsListener() const;
    float BrushLevel() const { return sweep ? sweep->Level() : 0; }

    void Jumped();
    void Landed();

    /// What the player is doing in one frame.
    struct Player {
        PlayerId id = PlayerId::Host();
        Ref<VaelWorld> world;
        Ref<SceneObject> camera;
        bool onFoot = false; ///< in a world and not riding
        bool active = false; ///< on foot and free to act: not in a menu or a map view, for example
        bool grounded = false;
        float speed = 0;       ///< metres per second along the ground, relative to what carries the player
        int footfalls = 0;     ///< how often a boot has come down so far
        std::string tool;      ///< the selected tool's id; empty without a tool
        int slot = -1;         ///< the selected one of the tool belt; −1 without a belt
        bool brushing = false; ///< the tool sweeps, and its head touches the ground
        Vec3 brushPoint{0};
        float brushWidth = 0; ///< metres
    };
    /// Plays the sounds of what the player does in this frame.
    void Hear(const Player& now);
    void LateUpdate() { Hear(Observe()); }

private:
    void OnCreated() override { Initialize(); }
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    void Initialize();
    Player Observe() const;
    void ListenTo(VaelWorld* world);
    void RegionCompleted(int region);
    void UpgradesChanged(PlayerId playerId);
    void HearSuit();
    void HearSteps(const Player& before);
    void HearBrush();
    void HearFall();
    void HearToolSwap(const Player& before);
    float EffectsLoudness() const;

    std::shared_ptr<VaelAudioLibrary> library;
    Ref<AudioSource> foley, ui, suit, walking, strokeA, strokeB;
    std::optional<VaelSweepVoice> sweep;
    VaelBrushSound brush;

    Player player;
    Ref<VaelWorld> listenedTo;
    bool observedEquipment = false; // whether the tool in hand is known; the first one makes no sound
    bool paused = false;
    bool hasBeenGrounded = false;
    double airborneSince = 0;                        // game time; 0 on the ground
    std::array<double, VaelSoundCount> nextEffect{}; // unscaled time from which each sound may play again
};
