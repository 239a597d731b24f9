#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "world/dust/view/DustRandom.h"

namespace engine {
class ParticleEmitter;
}

/// The clumps of dust that tools throw up: small faceted lumps that fall back in the moon's weak gravity.
class VaelDustFragments final : public Component {
    COMPONENT(VaelDustFragments);

public:
    /// At most `limit` fly at once, each for about `lifetime` seconds.
    VaelDustFragments(int limit, float lifetime) : limit(limit), lifetime(lifetime) {}

    /// Throws one up from the dust's surface, along `push` on the ground. It is dropped when too many fly.
    void Emit(Vec3 point, Vec3 up, Vec3 push, float diameter);
    /// Metres a second, each second.
    void SetGravity(Vec3 gravity);

    int LiveCount() const;
    int EmittedCount() const { return emitted; }

protected:
    void OnCreated() override;

private:
    int limit, emitted = 0;
    float lifetime;
    Ref<ParticleEmitter> particles;
    DustRandom random{193731};
};
