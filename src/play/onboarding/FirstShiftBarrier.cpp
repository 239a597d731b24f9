#include "play/onboarding/FirstShiftBarrier.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/capsules/stations/VaelStationBuildings.h"
#include "rules/capsules/CollectorPlan.h"
#include "world/VaelWorld.h"

using namespace collector_plan;

namespace {

constexpr float Depth = 12.7f; // metres from the building's middle, just inside the door's leaves
constexpr float Width = 2 * DoorHalf, Height = DoorTop - DoorSill, Thickness = 0.1f;
constexpr float FadeIn = 0.4f, FadeOut = 0.6f; // seconds
// The barrier glows with the strength `Glow` while the player is up to `Touching` metres from its middle, and
// less and less over the next `Near` metres.
constexpr float Touching = 0.8f, Near = 1.6f, Glow = 0.6f;

} // namespace

FirstShiftBarrier* FirstShiftBarrier::Create(VaelWorld& world, DVec3 near) {
    auto* buildings = world.Object().Get<VaelStationBuildings>();
    VaelCollector* nearest = nullptr;
    for (const Ref<VaelCollector>& one : buildings ? buildings->All() : std::vector<Ref<VaelCollector>>{}) {
        if (one && (!nearest || Distance(one->Object().ExactPosition(), near) <
                                    Distance(nearest->Object().ExactPosition(), near)))
            nearest = one;
    }
    if (!nearest) return nullptr;
    SceneObject& object = SceneObject::Create("First shift door barrier", &nearest->Object());
    object.SetLocalPosition({0, double(DoorSill + DoorTop) / 2, double(Depth)});
    auto& barrier = object.Add<FirstShiftBarrier>();
    barrier.wall = object.Add<BoxCollider>(Vec3(0), Vec3(Width, Height, Thickness));
    SceneObject& shown = SceneObject::Create("Light", &object);
    shown.SetLocalScale({Width, Height, 1});
    auto light = std::make_shared<Material>("Vael/DoorBarrier");
    light->Set("_Size", Vec2(Width, Height));
    barrier.light = shown.Add<MeshRenderer>(Mesh::Quad(), light);
    barrier.light->options.castShadows = CastShadows::Off;
    return &barrier;
}

void FirstShiftBarrier::Show(bool closed, float pulse, DVec3 who) {
    shown = MoveTowards(shown, closed, Time::UnscaledDelta() / (closed ? FadeIn : FadeOut));
    wall->SetEnabled(closed); // when it opens, the player needn't wait for the light to fade
    light->SetEnabled(shown > 0);
    float away = float(Distance(Object().ExactPosition(), who));
    light->values.Set("_Fade", shown);
    light->values.Set("_Pulse", std::max(pulse, Glow * Clamp01(1 - (away - Touching) / Near)));
}
