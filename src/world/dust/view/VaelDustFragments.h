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
    /// At most `limit` clumps fly at once, each for about `lifetime` seconds. The limit is kept between 64
    /// and 2,048.
    VaelDustFragments(int limit, float lifetime) : limit(limit), lifetime(lifetime) {}

    /// Throws a clump up from the dust's surface at `point`, and a little in the direction of `push`. Does
    /// nothing if too many are flying.
    void Emit(Vec3 point, Vec3 up, Vec3 push, float diameter);
    /// In metres per second squared.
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
