#include "screens/hud/belt/VaelToolbeltHud.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Group.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/belt/VaelToolSlotPointer.h"
#include "play/tools/hand/VaelBrush.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/belt/VaelMobileHudLayout.h"
#include "screens/hud/overlay/VaelOverlayCanvas.h"
#include "screens/hud/panel/VaelPlayerHud.h"
#include "screens/hud/suit/VaelSuitHud.h"
#include "screens/mobile/VaelTouchControls.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelUiDustSurface.h"
#include "ui/menukit/VaelMenuKit.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/tools/WorldInventories.h"

namespace {

// Lengths are in units of a screen of 1920 × 1080.
constexpr Vec2 DockSize{600, 160};
constexpr float SlotGap = 26, SlotFoot = 34, IconSize = 64, DustSize = 84;
constexpr float SuitFoot = 264; // how high the suit's lights are, so that notices fit below them
constexpr float LegendWidth = 1300, LegendScale = 0.85f;

constexpr double DustSeconds = 0.1;
constexpr Colour FullTint{1, 0.74f, 0.68f, 1};
constexpr float NumberSize = 15;
constexpr Colour IdleNumber{0.56f, 0.76f, 1, 1}, ChosenNumber{1, 0.82f, 0.48f, 1};

} // namespace

void VaelToolbeltHud::OnCreated() {
    belt = Object().Get<VaelToolbelt>();
    walker = Object().Get<VaelWalker>();
    belt->Changed.Add(this, &VaelToolbeltHud::Refresh);
    belt->Warmed.Add(this, &VaelToolbeltHud::WarmCaption);
    VaelLoc::Changed().Add(this, &VaelToolbeltHud::Build);
}

void VaelToolbeltHud::OnEnabled() {
    VaelOverlayCanvas::AddCrosshair(*this, [this]() -> std::optional<Colour> {
        const auto* builder = Object().Get<VaelDepotBuilder>();
        if (auto removes = builder ? builder->Crosshair() : std::nullopt) return removes;
        const auto* brush = Object().Get<VaelBrush>();
        return brush && brush->Running() ? brush->Crosshair() : std::nullopt;
    });
    Build();
}

void VaelToolbeltHud::OnDisabled() {
    VaelOverlayCanvas::RemoveCrosshair(*this);
    if (canvas) canvas->Object().Destroy();
}

void VaelToolbeltHud::WarmCaption(std::string_view names) { status->WarmCaption(names); }

// Building the display

void VaelToolbeltHud::Build() {
    if (canvas) canvas->Object().Destroy();
    canvas = VaelMenuKit::Canvas(Object(), CanvasName, canvasOrder::EquipmentHud);
    Object().GetOrAdd<VaelPlayerStats>().FadeWithHud(*canvas);

    const VaelMobileHudLayout::Places& places = VaelMobileHudLayout::Current();
    Element& root = VaelMobileHudLayout::Root(*canvas);
    dock = VaelUiKey::Child<Element>(root, "Tool slots");
    dock->SetPlace({.lowAnchor = {0.5f, 0},
                    .highAnchor = {0.5f, 0},
                    .pivot = {0.5f, 0},
                    .position = {0, places.beltFoot},
                    .size = DockSize});
    dock->Object().Add<Group>();
    row = VaelUiKey::Child<Element>(dock, "Slots");
    row->Stretch();
    row->Object().Add<Group>();
    for (int i = 0; i < VaelToolbelt::Capacity; i++) slots[size_t(i)] = AddSlot(i);

    // A canvas of its own, because its lights flicker.
    auto& suit = VaelUiKey::Child<Canvas>(dock, "Suit status");
    suit.Object().Get<Element>()->SetPlace({.lowAnchor = {0.5f, 0},
                                            .highAnchor = {0.5f, 0},
                                            .position = {0, SuitFoot - places.beltFoot},
                                            .size = {400, 24}});
    suit.Object().GetOrAdd<VaelSuitHud>().Build(*walker);

    legend = VaelUiKey::Child<Element>(dock, "Item controls");
    legend->SetPlace({.lowAnchor = {0.5f, 0}, .highAnchor = {0.5f, 0}, .position = {0, 2}, .size = {0, 40}});
    shownLegend = {};

    status = root.Object().Add<VaelPlayerHud>();
    status->Build(Object().GetOrAdd<VaelDustInventory>(), *dock);
    Refresh();
}

VaelToolbeltHud::Slot VaelToolbeltHud::AddSlot(int index) {
    std::string number = std::to_string(index + 1);
    Slot slot;
    slot.frame = VaelUiKey::Child<Image>(row, "Slot " + number);
    slot.frame->SetKeepAspect(true);
    auto& pointer = slot.frame->Object().GetOrAdd<VaelToolSlotPointer>();
    pointer.owner = belt;
    pointer.slot = index;
    pointer.chosen = VaelTouchControls::ReleaseForOverlay;

    Element& container =
        *VaelUiKey::Child<Canvas>(slot.frame, "Container dust " + number).Object().Get<Element>();
    container.SetSize(Vec2(DustSize));
    auto& dust = VaelUiKey::Child<VaelUiDustFill>(container, "Dust");
    dust.texture = Resources::Load<Texture>("Loading/loading_dust");
    dust.tile = 66;
    dust.wave = 1.1f;
    auto& surface = VaelUiKey::Child<VaelUiDustSurface>(container, "Dust surface");
    surface.fill = dust;
    surface.width = 1.8f;
    surface.SetColour({1, 1, 1, 0.7f});
    for (Graphic* graphic : {static_cast<Graphic*>(&dust), static_cast<Graphic*>(&surface)}) {
        graphic->GetElement().Stretch();
        graphic->SetTakesPointer(false);
    }
    slot.dust = dust;

    if (VaelMobileHudLayout::Current().numbersSlots) {
        slot.number = VaelUiKey::Child<Text>(slot.frame, "Slot number");
        slot.number->GetElement().SetTopLeft(11, -6, 30, 20);
        slot.number->SetFont(VaelFonts::Bold());
        slot.number->SetSize(NumberSize);
        slot.number->SetText(number);
        slot.number->SetTakesPointer(false);
    }

    slot.icon = VaelUiKey::Child<Image>(slot.frame, "Tool icon " + number);
    slot.icon->GetElement().SetSize(Vec2(IconSize));
    slot.icon->SetKeepAspect(true);
    slot.icon->SetTakesPointer(false);
    return slot;
}

// Updating the display

void VaelToolbeltHud::Refresh() {
    int count = belt->Unlocked();
    status->SetShownSlots(count);
    const VaelMobileHudLayout::Places& places = VaelMobileHudLayout::Current();
    float size = places.slot, step = size + (Application::Mobile() ? places.slotGap : SlotGap),
          x = -float(count - 1) * step / 2;
    for (int i = 0; i < VaelToolbelt::Capacity; i++, x += step) {
        Slot& slot = slots[size_t(i)];
        slot.frame->Object().SetActive(i < count);
        slot.frame->SetSprite(
            VaelWorkshopKit::Sprite(i == belt->SelectedIndex() ? "hud slot chosen" : "hud slot"));
        slot.frame->GetElement().SetPlace({.lowAnchor = {0.5f, 0},
                                           .highAnchor = {0.5f, 0},
                                           .position = {x, SlotFoot + size / 2},
                                           .size = Vec2(size)});
        if (slot.number) slot.number->SetColour(i == belt->SelectedIndex() ? ChosenNumber : IdleNumber);
        ToolPtr tool = belt->ToolAtSlot(i);
        auto icon = tool && !tool->icon.empty() ? Resources::Load<Sprite>(tool->icon) : nullptr;
        slot.icon->SetSprite(icon);
        slot.icon->SetEnabled(icon != nullptr);
        slot.icon->GetElement().SetTurn(tool ? tool->iconRotation : 0);
    }
    nextDust = 0;
}

void VaelToolbeltHud::LateUpdate() {
    auto show = [](Element& part, float alpha) {
        part.Object().Get<Group>()->SetAlpha(alpha);
        part.Object().Get<Group>()->SetTakesPointer(alpha > 0.5f);
    };
    // In a vehicle, the dashboard takes this place, and a resting player uses no tool.
    bool usesTools = !walker->UIBlocked() && !walker->Mounted() && !walker->Resting();
    show(*dock, usesTools ? 1 - VaelTouchControls::HiddenByOptions() : 0);
    const auto* builder = Object().Get<VaelDepotBuilder>();
    // The slots make room for the name of what the player builds, which may be long.
    show(*row, builder && builder->IsOpen() ? 0 : 1);
    if (Time::Unscaled() >= nextDust) ShowDust();
    ShowLegend();
}

void VaelToolbeltHud::ShowDust() {
    nextDust = Time::Unscaled() + DustSeconds;
    const VaelWorld* world = walker->world;
    for (int i = 0; i < VaelToolbelt::Capacity; i++) {
        VaelUiDustFill& dust = *slots[size_t(i)].dust;
        ToolPtr tool = belt->ToolAtSlot(i);
        double capacity =
            world && tool ? world->inventories.ContainerCapacityKg(belt->Player(), tool->toolId) : 0;
        dust.Object().Parent()->SetActive(capacity > 0);
        if (capacity <= 0) continue;
        double kilograms = world->inventories.ContainerKilograms(belt->Player(), tool->toolId);
        dust.EaseTo(float(kilograms / capacity));
        dust.SetColour(kilograms >= capacity - WorldInventories::FullBelowKilograms ? FullTint : Colour());
    }
}

namespace {

std::vector<VaelWorkshopKit::Hint> ControlsOf(const VaelToolDefinition& tool, bool isTest, bool locked) {
    std::vector<VaelWorkshopKit::Hint> hints;
    auto add = [&](const VaelInput::Binding& binding, std::string_view text) {
        hints.push_back({{binding.Label()}, std::string(text)});
    };
    if (isTest) {
        add(VaelInput::Use, VaelLoc::T("Use"));
    } else if (tool.buildTool) {
        add(VaelInput::Secondary, VaelLoc::T("Build menu"));
        add(VaelInput::Remove, VaelLoc::T("Remove mode"));
        if (!VaelInput::UsingGamepad()) add(VaelInput::Belts, VaelLoc::T("Belts"));
    } else {
        add(VaelInput::Use, VaelLoc::T("Clean"));
        add(VaelInput::Capsule, VaelLoc::T("Pack capsule"));
        std::string_view lock = VaelLoc::T("Rotation lock");
        add(VaelInput::RotationLock,
            locked ? Format("<color={}>{}</color>", VaelWorkshopKit::OrangeHex, lock) : lock);
    }
    return hints;
}

std::vector<VaelWorkshopKit::Hint> ControlsOfMug(int code) {
    std::vector<VaelWorkshopKit::Hint> hints;
    if (VaelCoffee::LevelOf(uint8_t(code)) > 0)
        hints.push_back({{VaelInput::Use.Label()}, std::string(VaelLoc::T("Sip"))});
    hints.push_back({{VaelInput::Capsule.Label()}, std::string(VaelLoc::T("Drop"))});
    return hints;
}

} // namespace

void VaelToolbeltHud::ShowLegend() {
    ToolPtr tool = belt->SelectedTool();
    const auto* coffee = Object().Get<VaelCoffee>();
    int mug = coffee ? coffee->Code() : 0;
    const auto* builder = Object().Get<VaelDepotBuilder>();
    bool builds = builder && builder->IsOpen();
    bool room = VaelMobileHudLayout::Current().beltFoot > 0 && !(builds && Application::Mobile());
    // The keys are hidden in third person, where tools can't be used.
    bool visible = (mug > 0 || (tool && !walker->handsFilledBy)) && room && (walker->MayReach() || builds) &&
                   Time::Scale() > 0;
    legend->Object().SetActive(visible);
    if (!visible) return;
    const auto* brush = Object().Get<VaelBrush>();
    Legend now{tool.get(),
               belt->IsTrialEquipped(),
               brush && brush->ToolRotationLocked(),
               builds ? int(builder->Doing()) : -1,
               builds && builder->TakesHeight(),
               mug,
               VaelInput::DeviceVersion()};
    if (now == shownLegend) return;
    shownLegend = now;
    VaelWorkshopKit kit;
    float width = kit.KeyRow(*legend, builds    ? builder->Keys()
                                      : mug > 0 ? ControlsOfMug(mug)
                                                : ControlsOf(*tool, now.isTest, now.locked));
    legend->SetScale(std::min(LegendWidth / std::max(width, 1.0f), LegendScale));
}
