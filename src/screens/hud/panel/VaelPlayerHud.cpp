#include "screens/hud/panel/VaelPlayerHud.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/hand/VaelBrush.h"
#include "screens/economy/VaelCoinShop.h"
#include "screens/hud/belt/VaelMobileHudLayout.h"
#include "screens/hud/notice/VaelHudNotice.h"
#include "screens/mobile/VaelTouchControls.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldGround.h"

namespace {

// Lengths are in units of a screen of 1920 × 1080.
constexpr float Foot = 28, Height = 216, ShadeHeight = 280;
constexpr float LeastWidth = 1200, MostWidth = 1808, SideMargin = 56, SmallestMargin = 24;
constexpr float SlotStep = 122, BesideSlots = 768; // units for each slot, and for dust and money together
constexpr float DustFoot = 34, WalletMiddle = 71;
constexpr float TouchDustScale = 0.8f;
// On phones: how far the arrow that switches tools reaches beyond the tool belt's end, and the width that the
// longest name of something to build needs.
constexpr float ArrowRoom = 110, LongestName = 620;
constexpr float TouchButtons = 580; // on phones, width of the buttons at the right border

constexpr double RefreshSeconds = 0.1, BuzzSeconds = 1.6;
constexpr float WarningSeconds = 3.5f, RepeatedWarningSeconds = 1.5f, RefundSeconds = 9;

} // namespace

void VaelPlayerHud::Build(VaelDustInventory& source, Element& slots) {
    inventory = source;
    toolBar = slots;
    AddShade();
    group = VaelUiKey::Child<Element>(Object(), "Personal status");
    group->SetPlace(
        {.lowAnchor = {0.5f, 0}, .highAnchor = {0.5f, 0}, .pivot = {0.5f, 0}, .position = {0, Foot}});
    std::function<void()> getCoins;
    if (Application::Mobile()) {
        getCoins = [this] {
            SceneObject& player = inventory->Object();
            if (player.Get<VaelWalker>()->MayAct()) player.GetOrAdd<VaelCoinShop>().Open();
        };
    }
    wallet.Build(group, getCoins);
    wallet.GetElement().SetPlace({.lowAnchor = {1, 0},
                                  .highAnchor = {1, 0},
                                  .pivot = {1, 0.5f},
                                  .position = {0, WalletMiddle},
                                  .size = wallet.GetElement().Place().size});
    dust.Build(group);
    building.Build(group);
    for (Element* card : {&dust.GetElement(), &building.GetElement()})
        card->SetPlace({.lowAnchor = {0, 0},
                        .highAnchor = {0, 0},
                        .pivot = {0, 0},
                        .position = {0, DustFoot},
                        .size = card->Place().size});
    vehicle.Build(Object());
    notice = VaelHudNotice::Create(Object());
    ApplyStatusLayout();
    Refresh();
}

/// Keeps letters readable on bright ground.
void VaelPlayerHud::AddShade() {
    auto& shade = VaelUiKey::Child<Image>(Object(), "HUD shade");
    shade.SetMaterial(std::make_shared<Material>("ui/Shade"));
    shade.SetColour(Colour::Bytes(12, 14, 18));
    shade.SetTakesPointer(false);
    shade.GetElement().SetPlace(
        {.lowAnchor = {0, 0}, .highAnchor = {1, 0}, .pivot = {0.5f, 0}, .size = {0, ShadeHeight}});
    shade.Object().MoveToFront();
}

/// Dust at the lower left, money at the upper right: the remaining space is for thumbs.
void VaelPlayerHud::ApplyTouchLayout() {
    Vec2 size = Object().Get<Element>()->RectSize();
    group->SetPlace({.lowAnchor = Vec2(0), .highAnchor = Vec2(0), .pivot = Vec2(0), .size = size});
    const VaelMobileHudLayout::Places& places = VaelMobileHudLayout::Current();
    float scale = VaelMobileHudLayout::DockScale(size.x, shownSlots);
    toolBar->SetScale(scale);
    vehicle.SetScale(scale);
    dust.GetElement().SetPosition(places.dust);
    // The name of what is being built may be long. The usual arrangement puts it beside the arrows that
    // switch tools if there is room, otherwise above them. The line below the name may pass below the arrows.
    float beside = (size.x - scale * VaelMobileHudLayout::SlotWidth(shownSlots)) / 2 - ArrowRoom;
    building.GetElement().SetPosition(places.dust +
                                      Vec2(0, beside < LongestName ? places.above : places.beside));
    for (Element* card : {&dust.GetElement(), &building.GetElement()}) {
        card->SetScale(TouchDustScale);
        card->Object().GetOrAdd<Group>().SetAlpha(1 - VaelTouchControls::HiddenByOptions());
    }
    building.SetRoom((size.x - TouchButtons - places.dust.x) / TouchDustScale);
    wallet.GetElement().SetPlace({.lowAnchor = Vec2(1),
                                  .highAnchor = Vec2(1),
                                  .pivot = Vec2(1),
                                  .position = places.wallet,
                                  .size = wallet.GetElement().Place().size,
                                  .scale = Vec2(places.walletScale)});
}

/// On narrow screens, panel and slots shrink together.
void VaelPlayerHud::ApplyStatusLayout() {
    if (Application::Mobile()) return ApplyTouchLayout();
    float available = Object().Get<Element>()->RectSize().x;
    float needed = std::max(LeastWidth, float(shownSlots) * SlotStep + BesideSlots);
    float scale = Clamp((available - 2 * SmallestMargin) / needed, 0.3f, 1.0f);
    float width = std::max(std::min(available - 2 * SideMargin, MostWidth), needed);
    group->SetSize({width, Height});
    building.SetRoomBesideBelt((width - float(shownSlots) * SlotStep) / 2);
    group->SetScale(scale);
    toolBar->SetScale(scale);
    vehicle.SetScale(scale);
}

void VaelPlayerHud::LateUpdate() {
    if (!inventory || !group) return;
    const auto* walker = inventory->Object().Get<VaelWalker>();
    if (walker) vehicle.Show(*walker);
    ApplyStatusLayout();
    // Waits until the world is restored, so that the wallet doesn't count up from its initial amount.
    if (const VaelWorld* world = WorldOf(*inventory); world && world->ground.Ready())
        wallet.Show(inventory->Money());
    wallet.Animate(Time::UnscaledDelta());
    dust.GetElement().Object().SetActive(!building.Show(*inventory));
    dust.Animate();
    if (Time::Unscaled() >= nextRefresh) Refresh();
}

void VaelPlayerHud::Refresh() {
    nextRefresh = Time::Unscaled() + RefreshSeconds;
    dust.Show(*inventory);
    WarnFull();
    NoteVehicleRefund();
}

/// Warns when the container becomes full, and again whenever the player tries to go on cleaning.
void VaelPlayerHud::WarnFull() {
    const auto* walker = inventory->Object().Get<VaelWalker>();
    bool isFull = inventory->HasContainer() && inventory->IsFull() && !(walker && walker->Driven());
    bool was = std::exchange(wasFull, isFull);
    if (!isFull) {
        // What emptied the container may already have said so in the warning's place.
        if (was && notice->Warning()) notice->Hide();
        return;
    }
    const auto* brush = inventory->Object().Get<VaelBrush>();
    bool tries = brush && brush->PressedWhileFull();
    if (was && !tries) return;
    notice->Show({.text = std::string(DustCaption(inventory->HeldTool())),
                  .label = std::string(VaelLoc::T("FULL")),
                  .key = VaelInput::Capsule.Label(),
                  .keyLabel = std::string(VaelLoc::T("Pack capsule")),
                  .isWarning = true},
                 tries ? RepeatedWarningSeconds : WarningSeconds);
    if (was && Time::Unscaled() < nextBuzz) return;
    nextBuzz = Time::Unscaled() + BuzzSeconds;
    if (auto* audio = inventory->Object().Get<VaelPlayerAudio>())
        audio->PlayEffect(VaelSound::UiError, 0.45f);
}

/// Tells the player that upgrades from an old save have been paid back, because each vehicle now has its own.
void VaelPlayerHud::NoteVehicleRefund() {
    VaelWorld* world = WorldOf(*inventory);
    Decimal refund = world ? world->upgrades.TakeVehicleTreeRefund() : Decimal(0);
    if (refund <= 0) return;
    notice->Show(
        VaelLoc::F(
            "Vehicle upgrades are each vehicle's own now, at its garage: {0} back in the team's funds.",
            WorldMoney::FormatMoney(refund)),
        RefundSeconds);
}
