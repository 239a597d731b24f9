#include "play/tools/hand/VaelBrushDust.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/maths/Colour.h"

namespace {

constexpr int MostPuffs = 48;
constexpr double ContactGap = 0.065; // least seconds between two contacts that make puffs
// How many metres above the ground puffs begin, and the greatest size of a puff, as a share of the view's
// height
constexpr float AboveGround = 0.045f, LargestOnScreen = 0.08f;
// How fast a puff moves, in metres per second: `Drift` the way the head moves, `Lift` to `Lift + MoreLift`
// upwards, and up to half of `Spread` to either side
constexpr float Drift = 0.12f, Lift = 0.1f, MoreLift = 0.12f, Spread = 0.16f;
// The size of a puff in metres, before its age and the head's width change it: `SmallestPuff` to
// `SmallestPuff + MoreSize`
constexpr float SmallestPuff = 0.09f, MoreSize = 0.08f;
constexpr float WidestPuffs = 1.4f; // metres; heads wider than this make no larger puffs
const Colour Grey{0.49f, 0.51f, 0.56f, 0.65f};

} // namespace

void VaelBrushDust::OnCreated() {
    SceneObject& object = SceneObject::Create("Brush dust puffs (pooled)", &Object());
    particles = object.Add<ParticleEmitter>();
    particles->most = MostPuffs;
    particles->size = {{{0, 0.4f}, {1, 1.25f}}, true};
    particles->alpha = {{{0, 0}, {0.12f, 0.6f}, {1, 0}}};
    particles->largestOnScreen = LargestOnScreen;
    particles->options.receiveShadows = false;
    particles->SetMaterial(std::make_shared<Material>("Vael/BrushDust"));
}

void VaelBrushDust::OnDisabled() { Clear(); }
void VaelBrushDust::OnDestroyed() {
    if (particles) particles->Object().Destroy();
}

void VaelBrushDust::Clear() {
    if (particles) particles->Clear();
    nextEmission = 0;
}

int VaelBrushDust::LiveCount() const { return particles ? int(particles->Count()) : 0; }

void VaelBrushDust::EmitContact(Vec3 point, Vec3 normal, Vec3 right, Vec3 motion, float width, float depth) {
    if (!Running() || !particles || Time::Now() < nextEmission) return;
    nextEmission = Time::Now() + ContactGap;
    float larger = 1 + std::min(width, WidestPuffs);
    Vec3 across = Normalize(Cross(normal, right)), along = Normalize(ProjectOnPlane(motion, normal));
    for (int i = 0; i < puffsPerContact; i++) {
        Particle puff;
        puff.position = DVec3(point + normal * AboveGround);
        puff.position += DVec3(right * ((random.Value() - 0.5f) * width));
        puff.position += DVec3(across * ((random.Value() - 0.5f) * depth));
        puff.velocity = along * Drift + normal * (random.Value() * MoreLift + Lift);
        puff.velocity += right * ((random.Value() - 0.5f) * Spread);
        puff.lifetime = lifetime * (random.Value() * 0.4f + 0.8f);
        puff.size = Vec3((random.Value() * MoreSize + SmallestPuff) * larger);
        puff.colour = Grey;
        puff.rotation.z = random.Value() * 360;
        particles->Emit(puff);
    }
}
