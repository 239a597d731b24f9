#include "engine/graphics/ParticleEmitter.h"
#include "engine/maths/Scalar.h"

#include <algorithm>

namespace engine {
namespace {

// Three numbers from 0 to 1 that depend only on the seed.
Vec3 Scatter(uint32_t seed) {
    Vec3 result;
    for (int axis = 0; axis < 3; axis++) {
        seed = (seed ^ 61) ^ (seed >> 16);
        seed *= 9;
        seed ^= seed >> 4;
        seed *= 0x27d4eb2d;
        seed ^= seed >> 15;
        result[axis] = float(seed >> 8) / float(1 << 24);
    }
    return result;
}

} // namespace

float LifeCurve::At(float time) const {
    if (keys.empty()) return 1;
    auto next = std::find_if(keys.begin(), keys.end(), [&](const Key& key) { return key.time > time; });
    if (next == keys.begin()) return next->value;
    if (next == keys.end()) return keys.back().value;
    const Key& before = *(next - 1);
    float t = InverseLerp(before.time, next->time, time);
    return Lerp(before.value, next->value, eased ? Smoothstep(t) : t);
}

bool ParticleEmitter::Emit(const Particle& particle) {
    if (particles.size() >= most || particle.lifetime <= 0) return false;
    Live live{particle};
    live.spin = spinLow + (spinHigh - spinLow) * Scatter(particle.seed);
    particles.push_back(live);
    return true;
}

void ParticleEmitter::Clear() { particles.clear(); }

void ParticleEmitter::Step(float seconds) {
    if (!playing || particles.empty()) return;
    float keep = std::exp(-drag * seconds);
    for (Live& particle : particles) {
        particle.age += seconds;
        particle.velocity = (particle.velocity + force * seconds) * keep;
        float speed = Length(particle.velocity);
        if (speed > speedLimit) particle.velocity *= speedLimit / speed;
        particle.position += DVec3(particle.velocity) * double(seconds);
        particle.rotation += particle.spin * seconds;
    }
    std::erase_if(particles, [](const Live& particle) { return particle.age >= particle.lifetime; });
}

void ParticleEmitter::StepAll(float seconds) {
    if (seconds <= 0) return;
    ForEachRunning<ParticleEmitter>([&](ParticleEmitter& emitter) { emitter.Step(seconds); });
}

Bounds ParticleEmitter::WorldBounds() const {
    Bounds box;
    for (const Live& particle : particles) {
        Vec3 reach(std::max({particle.size.x, particle.size.y, particle.size.z}) * 2);
        box.Add(Bounds{Vec3(particle.position) - reach, Vec3(particle.position) + reach});
    }
    return box;
}

Bounds ParticleEmitter::LocalBounds() const {
    return WorldBounds().Transformed(glm::inverse(Object().WorldMatrix()));
}

} // namespace engine
