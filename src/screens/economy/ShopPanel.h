#pragma once
#include "rules/economy/VaelUpgradeTree.h"
#include "rules/tools/VaelToolDefinition.h"
#include "screens/economy/ShopKit.h"

class VaelTreeGlyph;
class VaelWorkshopPop;

/// What a shop says of the chosen thing, and of what can be done with it.
struct ShopDetails {
    std::string category, name, summary;
    std::string picture;                        ///< path of its sprite
    float turn = 0;                             ///< of the picture, in degrees
    std::optional<VaelUpgradeTree::Glyph> sign; ///< in place of a picture
    bool dim = false;                           ///< the picture: it can't be had yet
    ShopStats::Rows stats;
    std::string needs;                ///< what has to be there first, line by line; tall panels show it
    std::string action, second, hint; ///< without a text, there is no such button
    bool ready = false, secondReady = false, hintIsError = false;
    bool saveFailed = false; ///< nothing can be bought
};

/// What all shops have in common: their title, the crew's money, and at the right the panel that shows the
/// chosen thing with its one or two buttons.
class ShopPanel {
public:
    // In units of the frame
    static constexpr float Left = 64, LeftWidth = 1168, RightX = 1272, RightWidth = 584, MainY = 170;

    struct Deed {
        std::string_view key;
        std::function<void()> act;
    };
    struct Plates {
        Element &title, &details;
    };
    /// `height` is the panel's; in a tall one the picture takes all that is left.
    Plates Build(VaelWorkshopKit& kit, Element& stage, std::string_view title, float height, Deed first,
                 Deed second = {});
    void Show(const ShopDetails& details, const Decimal& funds);
    void Pop(); ///< the picture: another thing was chosen

    /// In place of the hint, until it is cleared or some seconds are over.
    void Say(std::string text, bool error, double seconds = 1e9);
    void Clear() { message.clear(); }
    const std::string& Message() const { return message; }

private:
    void LayOut(size_t rows);
    void PlacePicture(float x, float y, float width, float height);

    ShopHead head;
    Ref<engine::Text> category, name, summary, needsTitle, needs, status;
    Ref<engine::Image> socket, picture;
    Ref<VaelTreeGlyph> sign;
    ShopStats stats;
    Ref<engine::Button> first, second;
    float height = 0;
    std::string message;
    bool messageIsError = false;
    double messageUntil = 0; ///< unscaled time
};

/// A line that can be chosen.
struct ShopRow {
    static constexpr float X = 16, Width = 1088, Gap = 10;

    Ref<engine::Image> plate, frame;

    Element& Build(VaelWorkshopKit& kit, Element& bay, float y, float height);
    void Mark(bool picked);
};

/// For something that is bought level by level.
struct UpgradeRow : ShopRow {
    Ref<engine::Image> tile;
    Ref<VaelTreeGlyph> glyph;
    Ref<engine::Image> icon; ///< in place of the sign
    Ref<engine::Text> title, summary, state;
    Ref<Element> pips;
    VaelWorkshopKit::TagView tag;
    int level = 0, most = 0;

    void Build(VaelWorkshopKit& kit, Element& bay, std::string_view id, std::string_view name,
               std::string_view summary, VaelUpgradeTree::Glyph sign, int pipCount);
    void ShowIcon(VaelWorkshopKit& kit, const std::string& path, float turn);
    void Place(float y, float height);
    void PlaceWords(float x, float room, float height);
    /// Height of each of so many rows that share this room.
    static float Share(float room, size_t rows) { return std::min((room + Gap) / float(rows) - Gap, 165.0f); }
    /// With a price the card wears a tag, otherwise its state.
    void SetPrice(const std::optional<Decimal>& price, bool affordable, std::string_view otherwise);
    void Mark(bool picked, bool locked);
};

/// What a tool can do, with how much more or less that is than what another one can.
ShopStats::Rows ToolFigures(const VaelToolDefinition& tool, const VaelToolDefinition* other = nullptr);

/// Shows a sprite by its path, or nothing without one.
void ShowPicture(engine::Image& image, const std::string& path, float turn = 0);
/// Turns the widths that names in a row want into those that they get: all the same, if that is enough.
/// Letters on small windows can't get smaller, so there long names get some of the room of short ones.
void ShareRoom(std::vector<float>& widths, float room);
/// Hangs a price tag on the upper right corner of a card, so far below it.
void HangTag(const VaelWorkshopKit::TagView& tag, float below);
