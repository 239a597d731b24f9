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

/// Presses the tracks of a vehicle's wheels into the dust, and lets the wheels throw up dust, most of all in
/// a drift. On the same object as the view.
class VaelVehicleTracks final : public Component {
    COMPONENT(VaelVehicleTracks);

public:
    Ref<VaelWorld> world;
    int Stretches() const { return stretches; } ///< pieces of track pressed so far
    int Thrown() const { return thrown; }       ///< particles of dust thrown up so far

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    struct Wheel {
        float width = 0.2f, travelled = 0;
        Vec3 last{0}; ///< where its track ends so far
        bool rolling = false;
        float driveOwed = 0, driftOwed = 0; ///< particles still to be thrown up
    };
    /// Whether a wheel, whose lowest point is `contact`, rolls on dust.
    bool OnDust(Vec3 contact, Vec3 up) const;
    void Roll(Wheel& wheel, Vec3 contact, bool dusty);
    void ThrowBehind(Wheel& wheel, Vec3 contact, Vec3 up, float strength);
    void ThrowAside(Wheel& wheel, Vec3 contact, Vec3 up, Vec3 slide, float strength);
    Vec3 Random(Vec3 up); ///< a random vector along the ground, less than 0.9 long

    Ref<VaelAuthoredVehicleView> view;
    Ref<ParticleEmitter> dust;
    std::vector<Wheel> wheels;
    float press = 1;
    DVec3 stood{0};
    bool standing = false;
    int stretches = 0, thrown = 0;
    DustRandom random{0x9E3779B9};
};
