#include "world/dust/view/VaelDustFragments.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr int FewestAlive = 64, MostAlive = 2048;
constexpr float Buried = 0.012f; // metres under the surface at which a clump starts

/// Makes the mesh of a clump: ten crumbs that fly together, few of them large, as when something breaks. At a
/// `Particle::size` of 1, the clump is about 1.4 m wide.
std::shared_ptr<Mesh> MakeClump() {
    DustRandom random{3917};
    auto within = [&](float reach) { return (random.Value() * 2 - 1) * reach; };
    MeshData clump;
    for (int crumb = 0; crumb < 10; crumb++) {
        float size = 0.34f / (1 + 0.45f * float(crumb)), away = crumb == 0 ? 0 : 0.35f + 0.08f * float(crumb);
        Vec3 middle(within(away), within(away), within(away)), tips[6];
        for (int i = 0; i < 6; i++) {
            tips[i] = Vec3(within(0.35f), within(0.35f), within(0.35f));
            tips[i][i / 2] += i % 2 ? -1.0f : 1.0f;
        }
        for (int side = 0; side < 8; side++) {
            int x = side & 1, y = 2 + (side >> 1 & 1), z = 4 + (side >> 2);
            bool turned = (x + y + z) % 2;
            Vec3 corners[3] = {tips[x], tips[turned ? z : y], tips[turned ? y : z]};
            Vec3 facet = Normalize(Cross(corners[1] - corners[0], corners[2] - corners[0]));
            for (Vec3 corner : corners) {
                clump.indices.push_back(uint32_t(clump.positions.size()));
                clump.positions.push_back(middle + corner * size);
                clump.normals.push_back(Normalize(facet + Normalize(corner)));
            }
        }
    }
    return std::make_shared<Mesh>("Shared 80-triangle dust clump", std::move(clump));
}

} // namespace

void VaelDustFragments::OnCreated() {
    particles = Object().Add<ParticleEmitter>();
    particles->most = size_t(Clamp(limit, FewestAlive, MostAlive));
    particles->mesh = MakeClump();
    particles->size = {{{0, 0.65f}, {0.16f, 1}, {0.5f, 0.8f}, {1, 0}}};
    particles->spinLow = Vec3(-3, -2, -3) * RadiansToDegrees;
    particles->spinHigh = Vec3(3, 2, 3) * RadiansToDegrees;
    particles->options.castShadows = CurrentGraphicsSettings().simple ? CastShadows::Off : CastShadows::On;
    particles->SetMaterial(std::make_shared<Material>("Vael/DustFragments"));
}

void VaelDustFragments::SetGravity(Vec3 gravity) { particles->force = gravity; }
int VaelDustFragments::LiveCount() const { return particles ? int(particles->Count()) : 0; }

void VaelDustFragments::Emit(Vec3 point, Vec3 up, Vec3 push, float diameter) {
    if (!particles || particles->Count() >= particles->most) return;
    Vec3 ahead = Normalize(ProjectOnPlane(push, up)), side = Normalize(Cross(up, ahead));
    float r[9];
    for (float& value : r) value = random.Value();

    Particle clump;
    clump.position = DVec3(point - up * Buried);
    clump.velocity =
        up * (0.65f + 0.25f * r[2]) + ahead * (0.12f + 0.2f * r[3]) + side * ((r[4] - 0.5f) * 0.22f);
    clump.lifetime = lifetime * (0.9f + 0.2f * r[5]);
    clump.size = Vec3(1, 0.68f, 0.9f) * (diameter * (0.3f + 0.9f * r[0] * r[0] * r[0])); // most are small
    clump.rotation = Vec3(r[6], r[7], r[8]) * 360.0f;
    float grey = 0.66f + 0.3f * r[1];
    clump.colour = {grey, grey, grey, 1};
    clump.seed = random.state;
    particles->Emit(clump);
    emitted++;
}
