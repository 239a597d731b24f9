#include "screens/hud/scanner/VaelRegionScanner.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/maths/Scalar.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/CanvasOrders.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "screens/hud/popup/VaelMoneyPopup.h"
#include "services/text/VaelFonts.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/menukit/VaelMenuKit.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr float Near = 100;   // metres in which finished sectors concern the player
constexpr float ScanFade = 4; // a second
constexpr double FocusSeconds = 0.12, PulseSeconds = 0.8, EffectSeconds = 2.5;
constexpr float ConfirmationSeconds = 2.8f, FadeInSeconds = 0.22f, FadeOutSeconds = 0.65f;
constexpr float BeforeEyes = 2.4f, BelowEyes = 0.25f, AboveGround = 1.5f; // metres, of the money

constexpr float CardTop = 24, ConfirmationTop = 126; // below the upper edge of the screen
constexpr Vec2 SectorSize{288, 90}, ConfirmationSize{316, 82}, BarSize{248, 4};
constexpr Colour Amber{1, 0.67f, 0.25f, 1}, Mint{0.46f, 1, 0.78f, 1};

} // namespace

// ---- its life

void VaelRegionScanner::OnCreated() {
    NOT_BUILT_YET("the compass, which shows the sector in place of the scanner's own card");
    walker = Object().Get<VaelWalker>();
    VaelLoc::Changed().Add(this, &VaelRegionScanner::Build);
}

void VaelRegionScanner::OnEnabled() { Build(); }

void VaelRegionScanner::OnDisabled() {
    if (canvas) canvas->Object().Destroy();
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

// ---- its cards

namespace {

VaelHudPanel& AddPanel(UiParent parent, std::string_view name, Vec2 size, const Colour& colour,
                       float radius) {
    auto& panel = VaelUiKey::Child<VaelHudPanel>(parent, name);
    panel.GetElement().SetSize(size);
    panel.SetColour(colour);
    panel.SetTakesPointer(false);
    panel.radius = radius;
    return panel;
}

Text& AddLabel(UiParent parent, float y, float size, const Colour& colour) {
    auto& label = *VaelUiKey::Make<Text>("Readout", parent).Get<Text>();
    label.GetElement().SetPlace({.position = {0, y}, .size = {275, 28}});
    label.SetStyle({.font = VaelFonts::Text(),
                    .size = size,
                    .alignX = AlignX::Centre,
                    .alignY = AlignY::Midline,
                    .wrap = false});
    label.SetColour(colour);
    label.SetTakesPointer(false);
    return label;
}

} // namespace

VaelRegionScanner::Card VaelRegionScanner::AddCard(std::string_view name, float top, Vec2 size) const {
    auto& plate = AddPanel(canvas, name, size, {0.64f, 0.72f, 0.82f, 0.65f}, 20);
    plate.GetElement().SetPlace({.lowAnchor = {0.5f, 1},
                                 .highAnchor = {0.5f, 1},
                                 .pivot = {0.5f, 1},
                                 .position = {0, -top},
                                 .size = size});
    AddPanel(plate, "Smoked glass", size - 2.0f, {0.1f, 0.14f, 0.2f, 0.94f}, 19);
    plate.Object().Add<Canvas>(); // it fades and swells without the others
    auto& group = plate.Object().Add<Group>();
    group.SetAlpha(0);
    return {group, {}, {}};
}

void VaelRegionScanner::Build() {
    if (canvas) canvas->Object().Destroy();
    canvas = VaelMenuKit::Canvas(Object(), "Region scanner HUD", canvasOrder::RegionScanner);
    canvas->SetTakesPointer(false);
    Object().GetOrAdd<VaelPlayerStats>().FadeWithHud(*canvas);

    sector = AddCard("Active sector", CardTop, SectorSize);
    sector.title = AddLabel(sector.group, 23, 15, {0.77f, 0.81f, 0.87f, 1});
    sector.detail = AddLabel(sector.group, -3, 22, Amber);
    auto& track = AddPanel(sector.group, "Progress track", BarSize, {0.42f, 0.48f, 0.58f, 0.5f}, 2);
    track.GetElement().SetPosition({0, -29});
    bar = AddPanel(track, "Cleaned progress", BarSize, Amber, 2);
    bar->GetElement().SetAnchor({0, 0.5f});
    bar->GetElement().SetPivot({0, 0.5f});

    confirmation = AddCard("Completion confirmation", ConfirmationTop, ConfirmationSize);
    confirmation.title = AddLabel(confirmation.group, 13, 22, Mint);
    confirmation.title->SetText(VaelLoc::T("SECTOR COMPLETE"));
    confirmation.detail = AddLabel(confirmation.group, -15, 15, {0.84f, 0.91f, 0.89f, 1});
    nextFocus = 0;
}

void VaelRegionScanner::ShowCards() {
    bool visible = !walker->UIBlocked();
    sector.group->SetAlpha(visible ? opacity : 0);

    auto left = float(confirmationUntil - Time::Unscaled());
    float in = Clamp01((ConfirmationSeconds - left) / FadeInSeconds), out = Clamp01(left / FadeOutSeconds);
    confirmation.group->SetAlpha(visible ? std::min(in, out) : 0);
    confirmation.group->Object().Get<Element>()->SetScale(0.94f + 0.06f * Smoothstep(in));
    if (left <= 0) completions = 0;
}

// ---- the sector under the player

Vec3 VaelRegionScanner::PlayerDirection() const {
    return Vec3(Normalize(Object().ExactPosition() - followed->Object().ExactPosition()));
}

float VaelRegionScanner::DistanceTo(int region) const {
    Vec3 centre = followed->sections.Regions()->Centers()[size_t(region)];
    return Distance(centre, PlayerDirection()) * followed->settings.radius;
}

void VaelRegionScanner::LateUpdate() {
    Follow(walker ? walker->world.Get() : nullptr);
    if (!followed || !followed->sections.Regions()) return;
    opacity = MoveTowards(opacity, Scanning ? 1 : 0, ScanFade * Time::UnscaledDelta());
    if (Scanning && Time::Unscaled() >= nextFocus) RefreshFocus();
    PublishToGround();
    LightGround();
    ShowCards();
}

void VaelRegionScanner::RefreshFocus() {
    nextFocus = Time::Unscaled() + FocusSeconds;
    const WorldSections& sections = followed->sections;
    focused = sections.Regions()->Find(PlayerDirection());
    complete = !sections.IsOpen(focused);
    progress = complete ? 1 : Clamp01(sections.Progress(focused));

    sector.title->SetText(VaelLoc::F(complete ? VaelLoc::N("SECTOR {0:D5}  /  CLEAR")
                                              : VaelLoc::N("SECTOR {0:D5}  /  SCANNING"),
                                     focused));
    sector.detail->SetText(complete ? std::string(VaelLoc::T("COMPLETE"))
                                    : VaelLoc::F("{0:0.0}% CLEANED", 100 * progress));
    const Colour& colour = complete ? Mint : Amber;
    sector.detail->SetColour(colour);
    bar->SetColour(colour);
    bar->SetEnabled(progress > 0);
    bar->GetElement().SetWidth(progress * BarSize.x);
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

// ---- what was finished

void VaelRegionScanner::OnRegionCompleted(int region) {
    if (DistanceTo(region) > Near) return;
    completions++;
    effectsUntil = Time::Now() + EffectSeconds;
    if (region == focused) completedAt = Time::Unscaled();
    confirmationUntil = Time::Unscaled() + ConfirmationSeconds;
    confirmation.detail->SetText(completions < 2 ? VaelLoc::F("SECTOR {0:D5}  /  100%", region)
                                                 : VaelLoc::F("{0} nearby sectors cleared", completions));
    if (Scanning) RefreshFocus();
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
