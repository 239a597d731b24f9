#pragma once
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

namespace engine {

/// A value over a particle's life, 0 to 1.
struct LifeCurve {
    struct Key {
        float time, value;
    };
    std::vector<Key> keys{{0, 1}};
    bool eased = false; ///< eases in and out at each key, else straight lines

    float At(float time) const;
};

struct Particle {
    DVec3 position{0}; ///< in the world
    Vec3 velocity{0};
    float lifetime = 1;
    Vec3 size{1};
    Vec3 rotation{0}; ///< degrees; a billboard turns by z
    Colour colour;
    uint32_t seed = 0; ///< decides its random spin
};

/// Particles in the world, emitted one at a time by whoever owns it. They live on while nobody looks and when
/// the emitter's object moves.
class ParticleEmitter final : public Renderer {
    COMPONENT(ParticleEmitter, Renderer);

public:
    size_t most = 1000;
    std::shared_ptr<Mesh> mesh;   ///< none: squares that face the camera
    LifeCurve size;               ///< factor
    LifeCurve alpha;              ///< factor
    Vec3 spinLow{0}, spinHigh{0}; ///< degrees a second, chosen for each particle between the two
    Vec3 force{0};                ///< metres a second, each second
    float drag = 0;               ///< share of the speed lost in a second
    float speedLimit = 1e30f;
    float largestOnScreen = 1e30f; ///< height as a share of the view, for squares

    ParticleEmitter() { options.castShadows = CastShadows::Off; }

    /// False when as many as allowed are alive.
    bool Emit(const Particle& particle);
    void Play() { playing = true; }
    void Stop() { playing = false; } ///< they stand still
    bool Playing() const { return playing; }
    void Clear();
    size_t Count() const { return particles.size(); }

    struct Live : Particle {
        float age = 0;
        Vec3 spin{0};
    };
    const std::vector<Live>& Particles() const { return particles; }

    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;

    /// Moves all particles of all emitters; the engine calls it once a frame.
    static void StepAll(float seconds);

private:
    void Step(float seconds);
    std::vector<Live> particles;
    bool playing = true;
};

} // namespace engine
