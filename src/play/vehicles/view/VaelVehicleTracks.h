#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/vehicles/view/VehicleMotion.h"
#include "world/dust/view/DustRandom.h"

class VaelAuthoredVehicleView;
class VaelWorld;
namespace engine {
class ParticleEmitter;
}

/// What a vehicle's wheels do to the dust on which they roll: they press tracks into it and throw it up, most
/// of all in a drift. Beside the view.
class VaelVehicleTracks final : public Component {
    COMPONENT(VaelVehicleTracks);

public:
    Ref<VaelWorld> world;
    int Stretches() const { return stretches; } ///< of tracks, pressed so far
    int Thrown() const { return thrown; }       ///< particles of dust so far

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    struct Wheel {
        float width = 0.2f, travelled = 0;
        Vec3 last{0}; ///< where its track ends so far
        bool rolling = false;
        float driveOwed = 0, driftOwed = 0; ///< particles
    };
    /// Where a wheel touches the dust; false when none lies there.
    bool OnDust(Vec3 contact, Vec3 up) const;
    void Roll(Wheel& wheel, Vec3 contact, bool dusty);
    void ThrowBehind(Wheel& wheel, Vec3 contact, Vec3 up, float strength);
    void ThrowAside(Wheel& wheel, Vec3 contact, Vec3 up, Vec3 slide, float strength);
    Vec3 Random(Vec3 up); ///< along the ground, up to half a metre each way

    Ref<VaelAuthoredVehicleView> view;
    Ref<ParticleEmitter> dust;
    std::vector<Wheel> wheels;
    float press = 1;
    DVec3 stood{0};
    bool standing = false;
    int stretches = 0, thrown = 0;
    DustRandom random{0x9E3779B9};
};
