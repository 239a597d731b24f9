#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "world/dust/view/DustRandom.h"

namespace engine {
class ParticleEmitter;
}

/// The puffs of dust that rise where a head sweeps. The player has one of these, as have robots, and vehicles
/// that sweep.
class VaelBrushDust final : public Component {
    COMPONENT(VaelBrushDust);

public:
    int puffsPerContact = 5;
    float lifetime = 0.48f; ///< seconds

    /// Call this when a head has cleaned the ground, or brushed a crewmate, at `point`. `right` points along
    /// the head's width; `motion` points where it moves, at any length. Contacts that follow each other too
    /// quickly make no puffs.
    void EmitContact(Vec3 point, Vec3 normal, Vec3 right, Vec3 motion, float width, float depth);
    void Clear();
    int LiveCount() const;

protected:
    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    Ref<ParticleEmitter> particles;
    double nextEmission = 0; // game time from which a contact makes puffs again
    DustRandom random{73129};
};
