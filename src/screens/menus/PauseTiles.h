#pragma once
#include "screens/hud/graphics/VaelHudBorder.h"
#include "screens/hud/graphics/VaelHudGlyph.h"
#include "services/crew/PlayerId.h"
#include "ui/frontend/VaelSimpleKit.h"

class VaelWorld;

/// The pause menu's alternative look: its rows as a grid of large tiles, with a card that sums up the shift.
/// Owned by the menu, which makes the rows and keeps them up to date.
class PauseTiles {
public:
    static constexpr Colour Warning{1, 0.62f, 0.6f, 1};

    PauseTiles(VaelSimpleKit& kit, Element& frame);

    /// Turns a row into the button at the bottom.
    void Resume(VaelSimpleKit& kit, SimpleRow& row);
    /// Turns a row into the grid's next tile.
    void Add(VaelSimpleKit& kit, SimpleRow& row, VaelHudGlyph::Symbol symbol, std::string_view description,
             const Colour& face = {});

    void Arrange() const; ///< closes the gaps left by hidden tiles
    void Light() const;   ///< highlights the tile that is pointed at or selected
    void ShowShift(const VaelWorld* world, PlayerId player, double seconds) const;

private:
    struct Tile {
        Ref<SimpleRow> row;
        Ref<Image> face;
        Colour colour;
    };
    Image& Face(SimpleRow& row, std::string_view sprite, const Colour& colour);
    static void PlaceTitle(SimpleRow& row, float x, float y, float width, float height, float size);
    static Ref<Text> ShiftRow(VaelSimpleKit& kit, Element& card, std::string_view caption, float y);

    std::vector<Tile> grid; ///< in the order of display
    /// Each frame is shown while its row is pointed at or selected.
    std::vector<std::pair<Ref<SimpleRow>, Ref<VaelHudBorder>>> frames;
    Ref<Text> funds, dust, time;
};
