#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "world/dust/view/DustRandom.h"

namespace engine {
class ParticleEmitter;
}

/// The puffs of dust that rise where a head sweeps. Tools, vehicles and robots have one each.
class VaelBrushDust final : public Component {
    COMPONENT(VaelBrushDust);

public:
    int puffsPerContact = 5;
    float lifetime = 0.48f; ///< seconds

    /// Call this when the head has cleaned here. `right` points along its width; `motion` is its way since
    /// the last contact. Contacts that follow each other too closely make no puffs.
    void EmitContact(Vec3 point, Vec3 normal, Vec3 right, Vec3 motion, float width, float depth);
    void Clear();
    int LiveCount() const;

protected:
    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    Ref<ParticleEmitter> particles;
    double nextEmission = 0; // game time
    DustRandom random{73129};
};
