#include "screens/menus/PauseTiles.h"
#include "engine/core/NumberText.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/player/WorldScores.h"

namespace {

constexpr int Columns = 3;
constexpr float GridX = 64, GridY = 314, StepX = 422, StepY = 212, Width = 400, Height = 190;
constexpr float TextX = 30, GlyphSize = 46;
constexpr float FrameWidth = 3, FrameRadius = 16;
constexpr Colour Highlight{1, 0.7f, 0.35f, 1};
constexpr float HighlightShare = 0.45f;

} // namespace

PauseTiles::PauseTiles(VaelSimpleKit& kit, Element& frame) {
    kit.Text(frame, VaelLoc::T("SHIFT PAUSED"), GridX, 196, 600, 26, 18, VaelSimpleKit::Orange(), kit.bold);
    kit.Text(frame, VaelLoc::T("TAKE A BREATH"), GridX, 220, 1000, 66, 54, Colour(), kit.bold);

    Image& card = kit.Image(frame, "This shift", VaelWorkshopKit::Sprite("plate"), Colour());
    card.SetMode(Image::Mode::Sliced);
    Element& place = card.GetElement();
    VaelSimpleKit::Place(place, 1330, GridY, 526, 402);
    kit.Text(place, VaelLoc::T("THIS SHIFT"), 36, 32, 460, 34, 26, Colour(), kit.bold);
    funds = ShiftRow(kit, place, VaelLoc::T("Team funds"), 110);
    dust = ShiftRow(kit, place, VaelLoc::T("Dust you cleaned"), 190);
    time = ShiftRow(kit, place, VaelLoc::T("Time on shift"), 270);
}

Ref<Text> PauseTiles::ShiftRow(VaelSimpleKit& kit, Element& card, std::string_view caption, float y) {
    kit.Text(card, caption, 36, y, 260, 36, 21, VaelSimpleKit::Soft());
    kit.Line(card, 36, y + 50, 454, 1, Colour().WithAlpha(0.12f));
    return kit.Text(card, "", 236, y, 254, 36, 24, Colour(), kit.bold, AlignX::Right);
}

// Turning rows into tiles

/// The row's own image, which receives its clicks, becomes the tile's face.
Image& PauseTiles::Face(SimpleRow& row, std::string_view sprite, const Colour& colour) {
    row.box->Object().SetActive(false);
    row.bar->Object().SetActive(false);
    auto& face = *row.Object().Get<Image>();
    face.SetSprite(VaelWorkshopKit::Sprite(sprite));
    face.SetMode(Image::Mode::Sliced);
    face.SetColour(colour);
    frames.emplace_back(row, VaelHudStyle::Border(row, VaelSimpleKit::Cream(), FrameWidth, FrameRadius));
    return face;
}

void PauseTiles::PlaceTitle(SimpleRow& row, float x, float y, float width, float height, float size) {
    VaelSimpleKit::Place(row.title->GetElement(), x, y, width, height);
    row.title->SetSize(size);
    row.title->SetAutoSize(size / 2, size);
}

void PauseTiles::Resume(VaelSimpleKit& kit, SimpleRow& row) {
    Face(row, "orange", Colour());
    row.chosen = true; // chosen rows have white letters
    VaelSimpleKit::Place(*row.Object().Get<Element>(), 760, 916, Width, 108);
    PlaceTitle(row, 0, 14, Width, 50, 40);
    row.title->SetAlignment(AlignX::Centre, AlignY::Midline);
    kit.Text(row, VaelLoc::T("Back to the Vael"), 0, 62, Width, 26, 17, Colour(), nullptr, AlignX::Centre);
}

void PauseTiles::Add(VaelSimpleKit& kit, SimpleRow& row, VaelHudGlyph::Symbol symbol,
                     std::string_view description, const Colour& face) {
    grid.push_back({row, Face(row, "plate", face), face});
    PlaceTitle(row, TextX, 96, Width - 2 * TextX, 42, 30);
    kit.Text(row, description, TextX, 140, Width - 2 * TextX, 30, 17, VaelSimpleKit::Soft());
    VaelHudStyle::Glyph(row, symbol, {0, 1}, Vec2(GlyphSize), VaelHudStyle::Cyan())
        .GetElement()
        .SetPosition({56, -52});
}

// Updating the tiles and the card

void PauseTiles::Arrange() const {
    int place = 0;
    for (const Tile& tile : grid) {
        if (!tile.row->Object().ActiveSelf()) continue;
        VaelSimpleKit::Place(*tile.row->Object().Get<Element>(), GridX + float(place % Columns) * StepX,
                             GridY + float(place / Columns) * StepY, Width, Height);
        place++;
    }
}

void PauseTiles::Light() const {
    for (const auto& [row, frame] : frames) frame->SetEnabled(row->button->Usable() && row->hover->Over());
    for (const Tile& tile : grid) {
        bool lit = tile.row->button->Usable() && tile.row->Lit();
        tile.face->SetColour(lit ? Lerp(tile.colour, Highlight, HighlightShare) : tile.colour);
    }
}

void PauseTiles::ShowShift(const VaelWorld* world, PlayerId player, double seconds) const {
    funds->SetText(world ? "$" + NumberText(world->money.Balance().Floor(2), "N2") : "-");
    dust->SetText(world ? VaelLoc::F("{0} kg", VaelLoc::Number(world->scores.Of(player).kilograms, "N1"))
                        : "-");
    int minutes = int(seconds / 60);
    time->SetText(minutes < 60 ? VaelLoc::F("{0}m", minutes)
                               : VaelLoc::F("{0}h {1}m", minutes / 60, minutes % 60));
}
