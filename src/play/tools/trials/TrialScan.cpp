#include "play/tools/trials/TrialScan.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRenderer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr int Side = 5;             // discs along each side of the scanned square
constexpr double ShownSeconds = 12; // of unscaled time
// In metres. The middle of a disc is `Lift` above the ground, and a disc is twice `Thickness` thick. On
// almost no dust it is `Smallest` wide, on full dust `Growth` wider.
constexpr float Lift = 0.045f, Thickness = 0.022f, Smallest = 0.25f, Growth = 0.7f;
constexpr float LeastDust = 0.01f;
constexpr Colour Cyan{0.1f, 0.85f, 1, 0.8f};

} // namespace

void TrialScan::Show(const VaelWalker& player, DVec3 centre, float range) {
    Clear();
    const VaelWorld& world = *player.world;
    const VaelTerrain& terrain = *world.ground.Terrain();
    auto paint = std::make_shared<Material>("Vael/Hologram");
    paint->Set("_BaseColor", Cyan);
    MoonPlace middle(centre, player.Heading());
    float all = 0;
    for (int i = 0; i < Side * Side; i++) {
        Vec3 aside(float(i % Side) - Side / 2, 0, float(i / Side) - Side / 2);
        Vec3 up = MoonPlace::UpAt(middle.Offset(aside * (range / (Side / 2))));
        float left = world.dust.RemainingAt(up) * terrain.Dust(up);
        all += left;
        if (left <= LeastDust) continue;
        SceneObject& marker = SceneObject::Create("Dust scan marker");
        float width = left * Growth + Smallest;
        marker.SetPose(DVec3(terrain.SurfacePoint(up) + up * Lift), FromTo(Up, up));
        marker.SetLocalScale({width, Thickness, width});
        auto& shown = marker.Add<MeshRenderer>();
        shown.mesh = Mesh::Cylinder();
        shown.SetMaterial(paint);
        shown.options.castShadows = CastShadows::Off;
        markers.emplace_back(marker);
    }
    until = Time::Unscaled() + ShownSeconds;
    if (auto* prompts = player.Object().Get<Prompts>())
        prompts->Notice(
            VaelLoc::F("Survey: {0:0}% average dust coverage in {1:0} m. Markers last 12 seconds.",
                       all / (Side * Side) * 100, range),
            4);
}

void TrialScan::Update() {
    if (!markers.empty() && Time::Unscaled() > until) Clear();
}

void TrialScan::Clear() {
    for (auto& marker : markers) {
        if (marker) marker->Destroy();
    }
    markers.clear();
}
