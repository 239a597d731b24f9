#include "screens/vehicles/VaelVehicleOwnerTags.h"
#include "engine/core/Culture.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "play/player/LocalPlayer.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "rules/numbers/CanvasOrders.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "screens/crew/VaelCrewNameTags.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/kit/UiKit.h"
#include "ui/screen/Screen.h"
#include "world/VaelWorld.h"
#include "world/vehicles/WorldVehicles.h"

#include <cmath>

namespace {

// In metres. A vehicle that the player looks at from within `Reach` gets a tag, `Above` over its top. From
// `DistanceFrom` on, the tag also says the distance, rounded to `RoundTo`.
constexpr float Reach = 200, Above = 0.35f, DistanceFrom = 25, RoundTo = 5;
// Seconds between two checks of what the player looks at, and for which a vehicle's tag stays once they look
// elsewhere.
constexpr double AimEvery = 0.1, Lingers = 0.35;
constexpr float FadeIn = 8, FadeOut = 4; // change of opacity per second
// The letters shrink from size `Large` at `Near` metres to size `Small` at `Far` metres.
constexpr float Near = 10, Far = 150, Large = 18, Small = 13;
constexpr Colour Gold{1, 0.8f, 0.38f, 1};

} // namespace

void VaelVehicleOwnerTags::Create() {
    if (FindFirst<VaelVehicleOwnerTags>()) return;
    SceneObject& object = SceneObject::Create("Vehicle owner tags");
    object.SurviveSceneChanges();
    auto& tags = object.Add<VaelVehicleOwnerTags>();
    tags.canvas = UiKit::Canvas(object, "Canvas", canvasOrder::NameTags);
    tags.canvas->SetTakesPointer(false);
    Text& tag = SceneObject::Create("Owner tag", &tags.canvas->Object()).Add<Text>();
    tag.SetFont(VaelFonts::Bold());
    // The shadow keeps names readable in front of bright walls.
    tag.SetShadow(TextShadow{{0, 0, 0, 0.9f}, {0, -0.1f}, 0.7f, 0.2f});
    tag.SetAlignment(AlignX::Centre, AlignY::Bottom);
    tag.SetWrap(false);
    tag.SetOverflow(Overflow::Show);
    tag.GetElement().SetPlace(
        {.lowAnchor = {0, 0}, .highAnchor = {0, 0}, .pivot = {0.5f, 0}, .size = {600, 40}});
    tags.tag = tag;
}

std::string VaelVehicleOwnerTags::Label(const std::string& vehicle, float metres) {
    if (metres < DistanceFrom) return vehicle;
    return Format("{}<size=72%><color=#C9D2DE>  {}</color></size>", vehicle,
                  VaelLoc::F("{0} m", int(RoundHalfEven(metres / RoundTo) * RoundTo)));
}

std::string VaelVehicleOwnerTags::Whose(const Ride& ride) {
    const auto* spec = VaelPrototypeCatalog::Vehicle(ride.Row());
    if (!spec) return ride.Label();
    std::string model(VaelLoc::T(spec->name)), within = VaelLoc::LowerFirst(model);
    const VaelWalker* player = LocalPlayer();
    if (!player || !player->world) return model;
    const WorldVehicles& vehicles = player->world->vehicles;
    // For a borrowed vehicle `ride.Label()` is empty, because this computer simulates it.
    std::string label = vehicles.Label(ride.Storage());
    // Some languages name the vehicle before its owner, as in "{1} de {0}".
    if (label.starts_with(within)) return model + label.substr(within.size());
    if (!label.empty()) return label;
    if (!vehicles.Find(ride.Storage())) return model;
    return UpperFirst(VaelLoc::F("your {0}", within), VaelLoc::Culture());
}

DVec3 VaelVehicleOwnerTags::Top(const Ride& ride) {
    DVec3 at = ride.Object().ExactPosition();
    Vec3 up = Normalize(Vec3(at));
    float top = 0;
    for (const Renderer* part : ride.Object().AllInChildren<Renderer>(false)) {
        Bounds box = part->WorldBounds();
        float reach = Dot(glm::abs(up), box.Size() * 0.5f);
        top = std::max(top, Dot(box.Centre() - Vec3(at), up) + reach);
    }
    return at + DVec3(up * (top + Above));
}

void VaelVehicleOwnerTags::Aim() {
    nextAim = Time::Unscaled() + AimEvery;
    const Camera* camera = Camera::Main();
    const VaelWalker* player = LocalPlayer();
    RayHit hit;
    auto counts = [&](const Collider& collider) {
        const SceneObject& object = collider.Object();
        if (object.InParents<VaelWalker>() == player) return false;
        const Ride* ride = object.InParents<Ride>();
        return !ride || !player->Mounted() || ride != player->Ridden();
    };
    const SceneObject& eye = camera->Object();
    if (!RayCast(eye.ExactPosition(), eye.ForwardAxis(), Reach, hit, {.layers = 1}, counts)) return;
    Ride* ride = hit.collider->Object().InParents<Ride>();
    if (!ride) return;
    shown = ride;
    seenAt = Time::Unscaled();
}

void VaelVehicleOwnerTags::LateUpdate() {
    const Camera* camera = Camera::Main();
    const VaelWalker* player = LocalPlayer();
    bool hidden = VaelSession::Covered() || !camera || !player || player->Survey() || player->Overview() ||
                  VaelPlayerStats::DisplayHidden();
    if (!hidden && Time::Unscaled() >= nextAim) Aim();
    bool wanted = !hidden && shown && Time::Unscaled() - seenAt < Lingers;
    alpha = MoveTowards(alpha, wanted ? 1.0f : 0.0f, (wanted ? FadeIn : FadeOut) * Time::UnscaledDelta());
    if (alpha <= 0) shown = nullptr;
    Vec3 seen(0);
    if (!hidden && shown) {
        DVec3 top = Top(*shown);
        float metres = float(Distance(camera->Object().ExactPosition(), top));
        seen = camera->WorldToScreen(top);
        tag->SetText(Label(Whose(*shown), metres));
        tag->SetSize(std::nearbyint(Lerp(Large, Small, Clamp01((metres - Near) / (Far - Near))) * 2) / 2);
        tag->SetColour(Gold.WithAlpha(alpha));
        Vec2 size{tag->PreferredWidth(), tag->Style().size * 1.15f};
        tag->GetElement().SetPosition(VaelCrewNameTags::Clear(canvas->FromScreen(Vec2(seen)), size));
    }
    tag->Object().SetActive(seen.z > 0.2f);
}
