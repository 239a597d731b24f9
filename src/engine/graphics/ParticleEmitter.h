#pragma once
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

namespace engine {

/// A value that changes over a particle's life. Time runs from 0 to 1.
struct LifeCurve {
    struct Key {
        float time, value;
    };
    std::vector<Key> keys{{0, 1}};
    bool eased = false; ///< eases in and out at each key; otherwise straight lines join the keys

    float At(float time) const;
};

struct Particle {
    DVec3 position{0}; ///< in the world
    Vec3 velocity{0};
    float lifetime = 1;
    Vec3 size{1};
    Vec3 rotation{0}; ///< degrees; a square that faces the camera only turns by z
    Colour colour;
    uint32_t seed = 0; ///< decides its random spin
};

/// Draws particles, which its owner emits one at a time. They go on moving while no camera sees them, and
/// don't follow the emitter's object.
class ParticleEmitter final : public Renderer {
    COMPONENT(ParticleEmitter, Renderer);

public:
    size_t most = 1000;
    std::shared_ptr<Mesh> mesh;   ///< none: squares that face the camera
    LifeCurve size;               ///< factor of each particle's size
    LifeCurve alpha;              ///< factor of each particle's alpha
    Vec3 spinLow{0}, spinHigh{0}; ///< degrees per second; each particle's spin lies between the two
    Vec3 force{0};                ///< acceleration in metres per second²
    float drag = 0;               ///< after t seconds, exp(-drag · t) of the speed is left
    float speedLimit = 1e30f;
    float largestOnScreen = 1e30f; ///< for squares: their greatest height, as a share of the view's height

    ParticleEmitter() { options.castShadows = CastShadows::Off; }

    /// Returns false if there are `most` particles already, or if this one has no lifetime.
    bool Emit(const Particle& particle);
    void Play() { playing = true; }
    void Stop() { playing = false; } ///< freezes all particles until `Play` is called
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

    /// Moves the particles of all emitters that are enabled and playing; the engine calls it once a frame.
    static void StepAll(float seconds);

private:
    void Step(float seconds);
    std::vector<Live> particles;
    bool playing = true;
};

} // namespace engine
