#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/audio/VaelSweepVoice.h"

#include <optional>

/// Plays a vehicle's sounds: a motor that hums louder and higher the harder it works, the brushes, and the
/// clank of unloading. On the same object as the view.
class VaelVehicleAudio final : public Component {
    COMPONENT(VaelVehicleAudio);

public:
    void PlayUnload();
    float Revs() const { return revs; }   ///< 0 to 1.2
    float Power() const { return power; } ///< rises to 1 when the motor starts, falls to 0 when it stops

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
    int voice = -1; ///< the vehicle's row in `VaelPrototypeCatalog::Vehicles`, which decides how it sounds
    float power = 0, revs = 0, load = 0;
    bool paused = false;
};
