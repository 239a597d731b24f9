#include "play/dust/VaelDustPrints.h"
#include "engine/core/Application.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/maths/Scalar.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "services/settings/VaelUserSettings.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"

namespace {

constexpr float DustyAt = 0.012f; // metres; thinner dust takes no print

// A boot's size, and how far the middle of the print is ahead of the ankle, in metres
constexpr float BootLength = 0.36f, BootWidth = 0.18f, BootAhead = 0.06f;
// The scuffed dust round a print: its size and depth, as factors of the print's
constexpr float ScuffLength = 1.7f, ScuffWidth = 2.3f, ScuffDepth = 0.32f;

// Metres. Shorter pieces of a track aren't drawn. After `TreadRepeats`, the wheel's way is counted from 0
// again.
constexpr float ShortestTread = 1e-4f, TreadRepeats = 1000;
constexpr size_t MostPuffs = 400;
const Colour PuffColour{0.8f, 0.81f, 0.85f, 0.5f};

int PrintResolution() {
    if (VaelUserSettings::Current().effectsQuality == 0) return 1024;
    return Application::Mobile() ? 2048 : 4096;
}

} // namespace

VaelDustPrints& VaelDustPrints::For(VaelWorld& world) { return world.Object().GetOrAdd<VaelDustPrints>(); }

void VaelDustPrints::OnCreated() {
    world = Object().Get<VaelWorld>();
    SceneObject& object = SceneObject::Create("Foot dust (pooled)", &Object());
    puffs = object.Add<ParticleEmitter>();
    puffs->most = MostPuffs;
    puffs->size = {{{0, 0.6f}, {1, 1.8f}}, true};
    puffs->alpha = {{{0, 0}, {0.1f, 1}, {0.55f, 0.45f}, {1, 0}}};
    puffs->speedLimit = 50;
    puffs->drag = 1.1f;
    puffs->largestOnScreen = 0.3f;
    puffs->options.receiveShadows = false;
    puffs->SetMaterial(std::make_shared<Material>("Vael/BrushDust"));
}

void VaelDustPrints::OnDisabled() {
    map.Hide();
    stamps.clear();
}

void VaelDustPrints::OnDestroyed() {
    if (puffs) puffs->Object().Destroy();
}

bool VaelDustPrints::Dusty(Vec3 point) const { return world && world->dust.VisibleHeight(point) > DustyAt; }

void VaelDustPrints::Boot(Vec3 ankle, Vec3 toward, Vec3 up, float strength) {
    Vec3 along = ProjectOnPlane(toward, up);
    if (LengthSquared(along) < 1e-8f) return;
    along = Normalize(along);
    Vec3 centre = ankle + along * BootAhead;
    float look = random.Value(); // makes all scuffs look different
    stamps.push_back({centre, along, BootLength / 2 * ScuffLength, BootWidth / 2 * ScuffWidth,
                      DustPrintMap::Kind::Scuff, strength * ScuffDepth, look, look});
    stamps.push_back({centre, along, BootLength / 2, BootWidth / 2, DustPrintMap::Kind::Boot, strength});
}

void VaelDustPrints::Tread(Vec3 from, Vec3 to, float width, float strength, float& travelled) {
    float way = Distance(from, to);
    if (way < ShortestTread) return;
    float overlap = std::min(width / 4, 0.05f); // so that the pieces of a curve leave no gaps
    stamps.push_back({(from + to) / 2.0f, (to - from) / way, overlap + way / 2, width / 2,
                      DustPrintMap::Kind::Tread, strength, travelled - overlap, travelled + way + overlap,
                      width});
    travelled = Clamp(FloorMod(travelled + way, TreadRepeats), 0.0f, TreadRepeats);
}

Vec3 VaelDustPrints::RandomInPlane(Vec3 up) {
    float x = random.Value(), y = random.Value(), z = random.Value();
    return ProjectOnPlane(Vec3(x, y, z) - 0.5f, up);
}

void VaelDustPrints::Puff(Vec3 point, Vec3 up, Vec3 motion, float strength) {
    if (!puffs) return;
    Vec3 drift = ProjectOnPlane(motion, up) * 0.22f, base = point + up * 0.04f;
    int count = RoundToInt(strength * 6) + 6;
    for (int i = 0; i < count; i++) {
        Particle puff;
        puff.position = DVec3(base + RandomInPlane(up) * 0.2f);
        float rise = (0.2f + 0.35f * random.Value()) * (0.6f + 0.4f * strength);
        puff.velocity = drift + up * rise + RandomInPlane(up) * 0.6f;
        puff.size = Vec3((0.8f + 0.4f * strength) * (0.2f + 0.2f * random.Value()));
        puff.lifetime = 0.6f + 0.5f * random.Value();
        puff.colour = PuffColour;
        puff.rotation.z = random.Value() * 360;
        puffs->Emit(puff);
    }
}

void VaelDustPrints::LateUpdate() {
    VaelWalker* player = LocalPlayer();
    if (!world || !player || player->world != world) {
        map.Hide();
        stamps.clear();
        return;
    }
    Vec3 place = player->Object().Position(), up = Normalize(place - world->Object().Position());
    puffs->force = -up * world->settings.gravity;
    map.Follow(place, up, PrintResolution());
    map.Draw(stamps);
    stamps.clear();
    map.Show();
}
