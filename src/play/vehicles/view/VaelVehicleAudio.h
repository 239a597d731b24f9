#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/audio/VaelSweepVoice.h"

#include <optional>

/// What a vehicle sounds like: a motor that hums louder and higher the harder it works, its brushes, and the
/// clank with which it drops something. Beside the view.
class VaelVehicleAudio final : public Component {
    COMPONENT(VaelVehicleAudio);

public:
    void PlayUnload();
    float Revs() const { return revs; }   ///< 0 to 1.2
    float Power() const { return power; } ///< 0 to 1: the motor runs

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void ChooseVoice(int row);
    void RunMotor();

    Ref<AudioSource> idle, drive, unload, brushA, brushB;
    std::optional<VaelSweepVoice> brushes;
    int voice = -1; ///< the row whose motor it has
    float power = 0, revs = 0, load = 0;
    bool paused = false;
};
