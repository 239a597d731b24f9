#include "screens/hud/panel/HudDustCard.h"
#include "engine/core/Application.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "rules/vehicles/VaelVehicleUpgrades.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelUiDustSurface.h"
#include "ui/theme/VaelUiTheme.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"

namespace {

constexpr Vec2 Size{360, 121}, ContainerSize{63, 121};
constexpr float ContainerLine = 2, TextX = 85, TagHeight = 22, NameTop = 14, FullTop = 103;
constexpr float WeightTop = 54, WeightLetters = 62;
constexpr float PulseRate = 1.4f; // per second

constexpr Colour NameGold = Colour::Bytes(252, 176, 24);
constexpr Colour FullRed = Colour::Bytes(255, 96, 80), FullPale{1, 0.62f, 0.55f, 1};

} // namespace

std::string_view DustCaption(const ToolPtr& tool) {
    return !tool || tool->buildTool ? VaelLoc::T("DUST") : VaelLoc::T(tool->displayName);
}

void HudDustCard::Build(UiParent parent) {
    *this = {};
    panel = VaelUiKey::Child<Canvas>(parent, "Dust inventory").Object().Get<Element>();
    panel->SetSize(Size);
    VaelHudStyle::MobileCard(panel, "Cargo status card", Size + 32.0f, VaelHudStyle::Cyan());

    VaelWorkshopKit kit;
    container = kit.Sliced(panel, "Container", "hud container", Colour());
    VaelWorkshopKit::Place(container->GetElement(), 0, 0, ContainerSize.x, ContainerSize.y);
    VaelWorkshopKit::Centre(container->GetElement());
    // The dust's surface moves in waves, so it has a canvas of its own.
    Element& dust = *VaelUiKey::Child<Canvas>(container, "Dust").Object().Get<Element>();
    dust.Stretch(ContainerLine);
    auto& fill = VaelUiKey::Child<VaelUiDustFill>(dust, "Dust fill");
    fill.texture = Resources::Load<Texture>("Loading/loading_dust");
    fill.corner = 7;
    fill.tile = 70;
    auto& surface = VaelUiKey::Child<VaelUiDustSurface>(dust, "Dust surface");
    surface.fill = fill;
    surface.SetColour({1, 1, 1, 0.7f});
    for (Graphic* graphic : {static_cast<Graphic*>(&fill), static_cast<Graphic*>(&surface)}) {
        graphic->GetElement().Stretch();
        graphic->SetTakesPointer(false);
    }

    // On phones letters are larger, and so are the plates behind them.
    const float high = Application::Mobile() ? 32 : TagHeight, rise = (high - TagHeight) / 2;
    nameTag = HudTag::Add(panel, "Name label", high, NameGold);
    VaelWorkshopKit::Place(nameTag.GetElement(), TextX, NameTop - rise, 0, high);
    if (VaelUiTheme::Current().hudPlainCaption) {
        nameTag.plate->SetAlpha(0);
        nameTag.word->SetColour(VaelHudStyle::Amber());
        nameTag.word->SetAlignment(AlignX::Left, AlignY::Midline);
    }
    fullTag = HudTag::Add(panel, "Full label", high, VaelWorkshopKit::Red());
    VaelWorkshopKit::Place(fullTag.GetElement(), TextX, FullTop - rise, 0, high);
    VaelWorkshopKit::Centre(fullTag.GetElement());
    fullTag.Set(VaelLoc::T("FULL"));
    fullTag.GetElement().Object().SetActive(false);

    carried = kit.Head(panel, "0.00", TextX - 3, WeightTop, Size.x - TextX + 3, 0, WeightLetters, Colour());
    carried->SetAutoSize(0, 0);
    // On phones the weight is on a card, and must fit on it.
    if (Application::Mobile()) carried->SetAutoSize(WeightLetters / 2, WeightLetters);
    carried->SetShadow(TextShadow{{0, 0, 0, 0.7f}, {0, -0.3f}, 0.3f, 0.4f});
    carried->GetElement().MovePivot({0, 0.5f});

    gauge = container->Object().GetOrAdd<VaelDustGaugeAnimator>();
    gauge->Bind(*carried, fill);
}

void HudDustCard::Show(const VaelDustInventory& inventory) {
    const auto* walker = inventory.Object().Get<VaelWalker>();
    auto* vehicle = dynamic_cast<const VaelPrototypeVehicle*>(walker ? walker->Driven() : nullptr);
    ToolPtr tool = inventory.HeldTool();
    const void* now = vehicle ? static_cast<const void*>(vehicle) : tool.get();
    if (std::exchange(shownOf, now) != now) gauge->StartAnew();
    if (vehicle && !VaelVehicleUpgrades::Sweeper(vehicle->Row())) { // only sweepers carry dust
        nameTag.Set(VaelLoc::T("NO DUST CONTAINER"), Size.x - TextX);
        gauge->SetInventory(0, 0, false);
        return ShowFull(false);
    }
    if (vehicle) {
        nameTag.Set(VaelLoc::T("VEHICLE DUST"), Size.x - TextX);
        gauge->SetInventory(vehicle->DustKilograms(), vehicle->DustCapacityKg(), vehicle->DustFull());
        return ShowFull(vehicle->DustFull());
    }
    bool hasContainer = inventory.HasContainer(), isFull = hasContainer && inventory.IsFull();
    std::string_view caption = hasContainer ? DustCaption(tool)
                               : tool       ? VaelLoc::T("NO DUST CONTAINER")
                                            : VaelLoc::T("NO TOOL IN HAND");
    nameTag.Set(ToUpper(caption, VaelLoc::Culture()), Size.x - TextX);
    gauge->SetInventory(inventory.Kilograms(), hasContainer ? inventory.CapacityKg() : 0, isFull);
    ShowFull(isFull);
}

void HudDustCard::ShowFull(bool isFull) {
    if (isFull == full) return;
    full = isFull;
    container->SetSprite(VaelWorkshopKit::Sprite(full ? "hud container full" : "hud container"));
    fullTag.GetElement().Object().SetActive(full);
    if (full) return;
    container->SetColour(Colour());
    carried->SetColour(Colour());
}

void HudDustCard::Animate() {
    if (!full) return;
    float pulse = 0.5f + 0.5f * float(std::cos(2 * Pi * PulseRate * Time::Unscaled()));
    container->SetAlpha(0.5f + 0.5f * pulse);
    fullTag.GetElement().SetScale(1 + 0.12f * pulse);
    carried->SetColour(Lerp(FullRed, FullPale, 0.35f * pulse));
}

void HudDustCard::WarmCaption(std::string_view names) const {
    VaelFonts::Warm(VaelFonts::WorkshopCaps(), names);
}
