#include "play/vehicles/tricks/VaelConfetti.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/maths/Random.h"

namespace {

constexpr size_t Most = 800;
constexpr float Fall = 0.9f; // m/s² downwards; slow, as if the pieces were paper
constexpr Colour Colours[] = {Colour::Bytes(251, 177, 57),
                              {0.35f, 0.88f, 1},
                              {0.97f, 0.97f, 1},
                              {1, 0.86f, 0.3f},
                              {0.55f, 1, 0.5f},
                              {1, 0.45f, 0.62f}};

ParticleEmitter& Emitter() {
    static Ref<ParticleEmitter> shared; // destroyed with its scene
    if (shared) return *shared;
    shared = SceneObject::Create("Trick confetti").Add<ParticleEmitter>();
    MeshData piece;
    piece.positions = {{-0.5f, -0.3f, 0}, {0.5f, -0.3f, 0}, {0.5f, 0.3f, 0}, {-0.5f, 0.3f, 0}};
    piece.uvs = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    piece.indices = {0, 2, 1, 0, 3, 2};
    shared->mesh = std::make_shared<Mesh>("Confetti piece", std::move(piece));
    shared->SetMaterial(std::make_shared<Material>("Line"));
    shared->most = Most;
    shared->alpha = {{{0, 1}, {0.75f, 1}, {1, 0}}};
    shared->speedLimit = 50;
    shared->drag = 1.1f;
    return *shared;
}

Vec3 Angles(float low, float high) {
    return {random::Range(low, high), random::Range(low, high), random::Range(low, high)};
}

} // namespace

void VaelConfetti::Burst(DVec3 at, Vec3 up, int pieces) {
    if (Time::Scale() <= 0) return;
    ParticleEmitter& emitter = Emitter();
    emitter.force = up * -Fall;
    emitter.spinLow = Vec3(-540);
    emitter.spinHigh = Vec3(540);
    for (int i = 0; i < pieces; i++) {
        Vec3 aside = ProjectOnPlane(random::OnUnitSphere(), up);
        Particle piece;
        piece.position = at + DVec3(aside * random::Range(0.0f, 0.5f));
        piece.velocity = up * random::Range(2.2f, 4.6f) + Normalize(aside) * random::Range(0.4f, 2.6f);
        piece.size = Vec3(random::Range(0.07f, 0.12f));
        piece.lifetime = random::Range(2.2f, 3.2f);
        piece.colour = Colours[random::Range(0, int(std::size(Colours)))];
        piece.rotation = Angles(0, 360);
        piece.seed = uint32_t(random::Range(0, 1 << 30));
        emitter.Emit(piece);
    }
}
