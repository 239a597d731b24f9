#include "screens/hud/scanner/VaelRegionScanner.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/maths/Scalar.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "screens/hud/popup/VaelMoneyPopup.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr float Near = 100;   // metres to a finished sector's middle within which the player sees its pay
constexpr float ScanFade = 4; // per second
constexpr double FocusSeconds = 0.12, PulseSeconds = 0.8, EffectSeconds = 2.5;
constexpr float BeforeEyes = 2.4f, BelowEyes = 0.25f, AboveGround = 1.5f; // metres; where the money appears

constexpr Colour Amber{1, 0.67f, 0.25f, 1};

} // namespace

void VaelRegionScanner::OnCreated() { walker = Object().Get<VaelWalker>(); }

void VaelRegionScanner::OnDisabled() {
    opacity = 0;
    effectsUntil = 0;
    PublishToGround();
}

void VaelRegionScanner::Follow(VaelWorld* world) {
    if (followed == world) return;
    followed = world;
    if (!world) return;
    world->sections.RegionCompleted.Add(this, &VaelRegionScanner::OnRegionCompleted);
    world->money.SectionPaid.Add(this, &VaelRegionScanner::OnSectionPaid);
}

// The sector under the player

Vec3 VaelRegionScanner::PlayerDirection() const {
    return Vec3(Normalize(Object().ExactPosition() - followed->Object().ExactPosition()));
}

float VaelRegionScanner::DistanceTo(int region) const {
    Vec3 centre = followed->sections.Regions()->Centers()[size_t(region)];
    return Distance(centre, PlayerDirection()) * followed->settings.radius;
}

void VaelRegionScanner::LateUpdate() {
    Follow(walker ? walker->world.Get() : nullptr);
    if (!followed || !followed->ground.Ready() || !followed->sections.Regions()) return;
    opacity = MoveTowards(opacity, Scanning ? 1 : 0, ScanFade * Time::UnscaledDelta());
    if (Time::Unscaled() >= nextFocus) RefreshFocus();
    PublishToGround();
    LightGround();
}

void VaelRegionScanner::RefreshFocus() {
    nextFocus = Time::Unscaled() + FocusSeconds;
    WorldSections& sections = followed->sections;
    focused = sections.Regions()->Find(PlayerDirection());
    sections.CheckFirst(focused); // after loading, hundreds may be waiting to be checked
    complete = !sections.IsOpen(focused);
    progress = complete ? 1 : Clamp01(sections.Progress(focused));
}

float VaelRegionScanner::CompletionPulse() const {
    double t = (Time::Unscaled() - completedAt) / PulseSeconds;
    if (t < 0 || t >= 1) return 0;
    auto swing = float(std::sin(Pi * t));
    return swing * swing;
}

void VaelRegionScanner::PublishToGround() const {
    const VaelRegions* regions = followed ? followed->sections.Regions().get() : nullptr;
    ShaderValues& values = GlobalValues();
    values.Set("_VaelRegionEffectsUntil", float(effectsUntil));
    if (!regions) return values.Set("_VaelScanParams", Vec4(0));
    values.Set("_VaelScanParams",
               Vec4(opacity, float(focused), followed->settings.radius, regions->ActualDiameter()));
    values.Set("_VaelScanOrigin", Vec3(Object().ExactPosition() - followed->Object().ExactPosition()));
}

void VaelRegionScanner::LightGround() {
    int open = focused >= 0 && followed->sections.IsOpen(focused) ? focused : -1;
    border.Draw(*followed, open, Amber, opacity);
    lastDust.Draw(*followed, open, progress, Amber, opacity);
}

// Finished sectors

void VaelRegionScanner::OnRegionCompleted(int region) {
    if (DistanceTo(region) > Near) return;
    effectsUntil = Time::Now() + EffectSeconds;
    if (region == focused) completedAt = Time::Unscaled();
    RefreshFocus();
}

void VaelRegionScanner::OnSectionPaid(int region, const Decimal& dollars) {
    float distance = DistanceTo(region);
    if (dollars <= 0 || distance > Near) return;
    std::string words = "+" + WorldMoney::FormatMoney(dollars);
    const VaelRegions& regions = *followed->sections.Regions();
    if (distance < regions.ActualDiameter() && walker->viewCamera) {
        const SceneObject& eyes = walker->viewCamera->Object();
        Vec3 up = PlayerDirection();
        DVec3 place = eyes.ExactPosition() + DVec3(eyes.ForwardAxis() * BeforeEyes - up * BelowEyes);
        VaelMoneyPopup::Spawn(place, up, words, true);
        return;
    }
    Vec4 data;
    Vec3 normal,
        ground = followed->ground.Terrain()->SurfacePoint(regions.Centers()[size_t(region)], data, normal);
    VaelMoneyPopup::Spawn(followed->Object().ExactPosition() + DVec3(ground + normal * AboveGround), normal,
                          words, true);
}
