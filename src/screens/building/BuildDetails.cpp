#include "screens/building/BuildDetails.h"
#include "engine/core/Culture.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Sprite.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "screens/building/BuildNotes.h"
#include "screens/economy/ShopKit.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopPop.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"
#include "world/save/WorldProgress.h"

using Kit = VaelWorkshopKit;

namespace {

// Positions and sizes on the plate. `ShareRoom` shows how the picture (`Art`) and the note share the space.
constexpr float Left = 32, Width = 520;
constexpr float ArtTop = 132, MostArt = 306, GoodArt = 200, LeastArt = 90, ArtGap = 16, NoteBottom = 554;
constexpr float NoteSize = 18, SmallNote = 14;

/// Returns none for kinds that can't be built.
std::optional<Decimal> PriceOf(int kind) {
    if (kind == structure::Belt) {
        auto belts = VaelConveyorKit::Load();
        return belts ? std::optional(Decimal(belts->pricePerMetre)) : std::nullopt;
    }
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    if (!definition || definition->modelTemplate.empty()) return {};
    return Decimal(definition->priceDollars);
}

std::string PriceText(int kind, const Decimal& price) {
    return kind == structure::Belt ? VaelLoc::F("{0} / m", shop_text::Price(price)) : shop_text::Price(price);
}

std::string Digits(float metres) { return NumberText(metres, metres < 9.95f ? "0.#" : "0"); }

Text& Readout(Kit& kit, Element& plate, std::string_view caption, float y) {
    engine::Image& socket = kit.Socket(plate, Left, y, Width, 44);
    kit.Caps(socket, caption, 16, 11, Width / 2, 14, Kit::Muted())
        .SetAlignment(AlignX::Left, AlignY::Midline);
    Text& value = kit.Text(socket, "", Width * 0.3f, 7, Width * 0.7f - 16, 32, 21, Kit::Cream(), nullptr,
                           AlignX::Right, AlignY::Middle);
    value.SetWrap(false);
    return value;
}

} // namespace

void BuildDetails::Build(Kit& kit, Element& plate) {
    category = kit.Caps(plate, "", Left, 34, Width, 14, Kit::Cyan());
    name = kit.Head(plate, "", Left, 72, Width, 60, 50);
    socket = kit.Socket(plate, Left, ArtTop, Width, MostArt);
    kit.Light(*socket);
    lift = kit.LiftRect(plate, Left, ArtTop, Width, MostArt);
    pop = lift->Object().GetOrAdd<VaelWorkshopPop>();
    pop->size = 1.06f;
    art = kit.Picture(*lift, 0, 0, 0, 0);
    tag = kit.Tag(*lift);
    tag.rect->SetPlace({.lowAnchor = Vec2(1),
                        .highAnchor = Vec2(1),
                        .pivot = Vec2(1),
                        .position = {-16, -24},
                        .size = tag.rect->Place().size,
                        .turn = -8});
    note = kit.Text(plate, "", Left, 0, Width, 0, NoteSize, Kit::Soft());
    footprint = Readout(kit, plate, VaelLoc::T("FOOTPRINT"), 566);
    height = Readout(kit, plate, VaelLoc::T("HEIGHT"), 616);
    price = Readout(kit, plate, VaelLoc::T("PRICE"), 666);
    status = kit.Text(plate, "", Left, 718, Width, 66, 17, Kit::Red());
}

void BuildDetails::Show(const BuildCard& shown, const VaelWorld& world) {
    if (shown.kind != card.kind && pop) pop->Pop();
    card = shown;
    auto picture = Resources::Load<engine::Sprite>(card.Picture(world.structures.FoundationStyle()));
    art->SetEnabled(picture != nullptr);
    art->SetSprite(picture);
    category->SetText(ToUpper(VaelLoc::T(card.category), VaelLoc::Culture()));
    Kit::FitHead(name, VaelLoc::T(card.name), 50, 26, 72);
    note->SetText(BuildNote(card.kind, world));
    ShareRoom();

    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(card.kind);
    if (auto belts = VaelConveyorKit::Load(); card.kind == structure::Belt && belts) {
        footprint->SetText(VaelLoc::F("Up to {0} m long", VaelLoc::Number(belts->maxLength, "0")));
        height->SetText(VaelLoc::F("{0} m", Digits(belts->minHeight) + "–" + Digits(belts->maxHeight)));
    } else if (definition) {
        constexpr float Slack = 0.06f; // metres that are subtracted from a machine's footprint in the text
        Vec2 size = definition->halfFootprint * 2.0f - Slack;
        if (const VaelFoundationModule* piece = definition->module.get())
            size = {piece->boundsSize.x, piece->boundsSize.z};
        footprint->SetText(VaelLoc::F("{0} m", Digits(size.x) + " × " + Digits(size.y)));
        height->SetText(VaelLoc::F("{0} m", Digits(definition->height)));
    } else {
        footprint->SetText("—");
        height->SetText("—");
    }
    Refresh(world);
}

/// A long note takes space from the picture. If that leaves less than `GoodArt` of height, the note's letters
/// shrink to make room. If less than `LeastArt` is left even then, as in small windows, the picture is
/// hidden.
void BuildDetails::ShareRoom() {
    float room = 0;
    for (float size = NoteSize; size >= SmallNote && room < GoodArt; size--) {
        note->SetSize(size);
        room = NoteBottom - ArtTop - ArtGap - (note->GetText().empty() ? 0 : note->PreferredHeight(Width));
    }
    float high = room < LeastArt ? 0 : std::min(room, MostArt);
    socket->GetElement().Object().SetActive(high > 0);
    lift->Object().SetActive(high > 0);
    Kit::Place(socket->GetElement(), Left, ArtTop, Width, high);
    Kit::PlaceCentred(*lift, Left, ArtTop, Width, high);
    constexpr float Air = 1.3f; // factor for the picture in a low space: its empty margin may stick out
    float side = std::max(high < GoodArt ? high * Air : high - 8, 0.0f);
    Kit::Place(art->GetElement(), (Width - side) / 2, (high - side) / 2, side, side);
    float top = ArtTop + (high > 0 ? high + ArtGap : 0);
    Kit::Place(note->GetElement(), Left, top, Width, NoteBottom - top);
}

void BuildDetails::Refresh(const VaelWorld& world) {
    SetPrice(tag, card.kind, world);
    std::optional<Decimal> asked = PriceOf(card.kind);
    price->SetText(asked ? PriceText(card.kind, *asked) : "—");
    Decimal missing = asked ? *asked - world.money.Balance() : Decimal(0);
    if (!world.progress.MayChange())
        status->SetText(VaelLoc::T("Save unavailable. Building is paused."));
    else if (!asked)
        status->SetText(VaelLoc::T("Unavailable."));
    else if (missing > 0 && card.kind != structure::Belt)
        status->SetText(VaelLoc::F("You need {0} more to build this. You can still preview it.",
                                   shop_text::Missing(missing)));
    else
        status->SetText("");
}

void BuildDetails::SetPrice(const Kit::TagView& tag, int kind, const VaelWorld& world) {
    std::optional<Decimal> asked = PriceOf(kind);
    Kit::SetTag(tag, asked ? PriceText(kind, *asked) : std::string(VaelLoc::T("Unavailable")));
    Kit::MarkTag(tag, !asked || world.money.Balance() >= *asked);
}
