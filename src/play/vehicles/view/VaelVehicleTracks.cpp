#include "play/vehicles/view/VaelVehicleTracks.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/maths/Scalar.h"
#include "play/dust/VaelDustPrints.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/places/MoonPlace.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldGround.h"

namespace {

// Metres: the shortest piece of track, and how far above the dust a wheel may be to press one
constexpr float Step = 0.04f, Clearance = 0.12f;
constexpr float DustyAt = 0.012f; // metres of dust; thinner dust takes no tracks
constexpr float TyreShare = 0.9f; // the track's share of a wheel's width
// Cosine of the tilt up to which a vehicle leaves tracks and throws up dust.
constexpr float Upright = 0.6f;
// Metres per second: the speed above which wheels throw dust behind them, and the sideways speed at which a
// drift throws up the most.
constexpr float DustFrom = 0.6f, FullSlip = 2.5f;
constexpr float DrivePerSecond = 14, DriftPerSecond = 60;
constexpr size_t MostDust = 600;
const Colour DriveDust{0.74f, 0.75f, 0.79f, 0.5f}, DriftDust{0.62f, 0.63f, 0.67f, 0.58f};

float TyreWidth(const SceneObject& wheel) {
    Bounds box;
    for (MeshRenderer* renderer : wheel.AllInChildren<MeshRenderer>()) {
        Bounds part = renderer->LocalBounds();
        for (Vec3 corner : {part.low, part.high})
            box.Add(wheel.PointToLocal(renderer->Object().PointToWorld(corner)));
    }
    return box.Empty() ? 0.2f : box.Size().x * TyreShare;
}

} // namespace

void VaelVehicleTracks::OnCreated() {
    view = Object().Get<VaelAuthoredVehicleView>();
    for (auto& wheel : view->wheels) wheels.push_back({.width = wheel ? TyreWidth(*wheel) : 0.2f});
    press = Clamp(view->wheelRadius * 0.7f + 0.55f, 0.6f, 1.0f);

    dust = SceneObject::Create("Wheel dust (pooled)", &Object()).Add<ParticleEmitter>();
    dust->most = MostDust;
    dust->size = {{{0, 0.5f}, {1, 1.7f}}, true};
    dust->alpha = {{{0, 0}, {0.08f, 1}, {0.55f, 0.5f}, {1, 0}}};
    dust->speedLimit = 50;
    dust->drag = 0.7f;
    dust->largestOnScreen = 0.3f;
    dust->options.receiveShadows = false;
    dust->SetMaterial(std::make_shared<Material>("Vael/BrushDust"));
}

void VaelVehicleTracks::OnDestroyed() {
    if (dust) dust->Object().Destroy();
}

void VaelVehicleTracks::LateUpdate() {
    if (!world || !world->ground.Ready() || Time::Delta() <= 0) return;
    DVec3 here = Object().ExactPosition();
    bool still = Distance(here, stood) < 1e-3;
    stood = here;
    if (still && standing) return;
    standing = still;

    const VehicleMotion& motion = view->motion;
    Vec3 up = MoonPlace::UpAt(here), ahead = Object().ForwardAxis();
    dust->force = -up * world->settings.gravity;
    float top = std::max(VaelPrototypeCatalog::Vehicle(view->row)->speed, 0.1f);
    Vec3 along = ProjectOnPlane(motion.velocity, up);
    float pace = Clamp01((Length(along) - DustFrom) / top) * (motion.boosting ? 1.6f : 1);
    float drift = Clamp01(motion.slip / FullSlip);
    Vec3 slide = along - ahead * Dot(along, ahead);
    float rearmost = 0;
    for (int i = 0; i < int(wheels.size()); i++) rearmost = std::min(rearmost, view->WheelRest(i).z);

    for (size_t i = 0; i < wheels.size(); i++) {
        Wheel& wheel = wheels[i];
        if (!view->wheels[i] || Dot(up, Object().UpAxis()) <= Upright) {
            wheel.rolling = false;
            continue;
        }
        Vec3 contact = view->wheels[i]->Position() - up * view->wheelRadius;
        bool dusty = OnDust(contact, up);
        Roll(wheel, contact, dusty);
        if (!motion.grounded) continue;
        if (dusty && pace > 0) ThrowBehind(wheel, contact, up, std::min(1.7f * pace, 2.0f));
        if (drift > 0 && view->WheelRest(int(i)).z < rearmost + 0.05f)
            ThrowAside(wheel, contact, up, slide, (0.35f + 0.65f * drift) * (dusty ? 1 : 0.3f));
    }
}

bool VaelVehicleTracks::OnDust(Vec3 contact, Vec3 up) const {
    float thickness = world->dust.VisibleHeight(contact);
    if (thickness <= DustyAt) return false;
    Vec3 normal, bare = world->dust.BedrockPoint(contact, normal);
    return Dot(contact - bare, up) - thickness < Clearance;
}

void VaelVehicleTracks::Roll(Wheel& wheel, Vec3 contact, bool dusty) {
    if (dusty && wheel.rolling) {
        if (Distance(contact, wheel.last) < Step) return;
        VaelDustPrints::For(*world).Tread(wheel.last, contact, wheel.width, press, wheel.travelled);
        stretches++;
    }
    wheel.rolling = dusty;
    wheel.last = contact;
}

Vec3 VaelVehicleTracks::Random(Vec3 up) {
    float x = random.Value(), y = random.Value(), z = random.Value();
    return ProjectOnPlane(Vec3(x, y, z) - 0.5f, up);
}

void VaelVehicleTracks::ThrowBehind(Wheel& wheel, Vec3 contact, Vec3 up, float strength) {
    wheel.driveOwed += strength * DrivePerSecond * Time::Delta();
    for (; wheel.driveOwed >= 1; wheel.driveOwed--) {
        Particle grain;
        grain.position = DVec3(contact + up * 0.06f + Random(up) * 0.3f);
        grain.velocity =
            up * (0.3f + 0.4f * random.Value()) + Random(up) * 0.5f - view->motion.velocity * 0.15f;
        grain.size = Vec3((1 + 0.5f * strength) * (0.26f + 0.2f * random.Value()));
        grain.lifetime = 0.7f + 0.4f * random.Value();
        grain.colour = DriveDust;
        grain.rotation.z = random.Value() * 360;
        thrown += dust->Emit(grain);
    }
}

void VaelVehicleTracks::ThrowAside(Wheel& wheel, Vec3 contact, Vec3 up, Vec3 slide, float strength) {
    wheel.driftOwed += strength * DriftPerSecond * Time::Delta();
    for (; wheel.driftOwed >= 1; wheel.driftOwed--) {
        Particle grain;
        grain.position = DVec3(contact + up * 0.08f + Random(up) * 0.35f);
        float push = 1.5f + 2 * random.Value(), lift = 0.9f + 1.3f * random.Value();
        grain.velocity = Random(up) * 0.8f + Normalize(slide) * (push * strength) -
                         view->motion.velocity * 0.3f + up * lift;
        grain.size = Vec3(0.5f + 0.45f * random.Value());
        grain.lifetime = 1.2f + 0.7f * random.Value();
        grain.colour = DriftDust;
        grain.rotation.z = random.Value() * 360;
        thrown += dust->Emit(grain);
    }
}
