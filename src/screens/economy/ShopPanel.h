#pragma once
#include "rules/economy/VaelUpgradeTree.h"
#include "rules/tools/VaelToolDefinition.h"
#include "screens/economy/ShopKit.h"

class VaelTreeGlyph;
class VaelWorkshopPop;

/// What a shop says about the chosen thing and what can be done with it.
struct ShopDetails {
    std::string category, name, summary;
    std::string picture;                        ///< path of its sprite
    float turn = 0;                             ///< of the picture, in degrees
    std::optional<VaelUpgradeTree::Glyph> sign; ///< a symbol, shown instead of a picture
    bool dim = false;                           ///< dims the picture, for things that can't be bought yet
    ShopStats::Rows stats;
    std::string needs; ///< requirements, one per line; only for panels taller than 700 units
    /// Texts of the two buttons, and of the line below them. A button without text is hidden.
    std::string action, second, hint;
    bool ready = false, secondReady = false, hintIsError = false;
    bool saveFailed = false; ///< the world can't be saved, so nothing can be bought
};

/// The parts that most shops share: the title, the crew's money, and at the right the panel that shows the
/// chosen thing with one or two buttons.
class ShopPanel {
public:
    // Where a shop's two columns are on the stage: the things to choose from at the left, this panel at the
    // right.
    static constexpr float Left = 64, LeftWidth = 1168, RightX = 1272, RightWidth = 584, MainY = 170;

    struct Deed {
        std::string_view key;
        std::function<void()> act;
    };
    struct Plates {
        Element &title, &details;
    };
    /// `height` is that of the panel. Above 700 units, the picture gets all the space that is left.
    Plates Build(VaelWorkshopKit& kit, Element& stage, std::string_view title, float height, Deed first,
                 Deed second = {});
    void Show(const ShopDetails& details, const Decimal& funds);
    void Pop(); ///< enlarges the picture for a moment; call this when another thing is chosen

    /// Shows a message instead of the hint, until it is cleared or the time is over.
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
    double messageUntil = 0; ///< in unscaled seconds
};

/// A row that can be chosen.
struct ShopRow {
    static constexpr float X = 16, Width = 1088, Gap = 10;

    Ref<engine::Image> plate, frame;

    Element& Build(VaelWorkshopKit& kit, Element& bay, float y, float height);
    void Mark(bool picked);
};

/// A row for something that is bought level by level.
struct UpgradeRow : ShopRow {
    Ref<engine::Image> tile;
    Ref<VaelTreeGlyph> glyph;
    Ref<engine::Image> icon; ///< a picture shown instead of the symbol; null if there is none
    Ref<engine::Text> title, summary, state;
    Ref<Element> pips;
    VaelWorkshopKit::TagView tag;
    int level = 0, most = 0;

    void Build(VaelWorkshopKit& kit, Element& bay, std::string_view id, std::string_view name,
               std::string_view summary, VaelUpgradeTree::Glyph sign, int pipCount);
    void ShowIcon(VaelWorkshopKit& kit, const std::string& path, float turn);
    void Place(float y, float height);
    void PlaceWords(float x, float room, float height);
    /// The height of each row when `rows` of them share `room` units; at most 165.
    static float Share(float room, size_t rows) { return std::min((room + Gap) / float(rows) - Gap, 165.0f); }
    /// Shows a price tag, or the text `otherwise` if there is no price.
    void SetPrice(const std::optional<Decimal>& price, bool affordable, std::string_view otherwise);
    void Mark(bool picked, bool locked);
};

/// The values of a tool for `ShopStats`, with the differences from another tool if one is given.
ShopStats::Rows ToolFigures(const VaelToolDefinition& tool, const VaelToolDefinition* other = nullptr);

/// Shows the sprite at a path; an empty path shows nothing.
void ShowPicture(engine::Image& image, const std::string& path, float turn = 0);
/// Divides a row's room among its names. `widths` holds what each name needs, and afterwards what it gets:
/// the same for all if that is enough, otherwise shares in proportion to the needs, because letters can't
/// shrink further in small windows.
void ShareRoom(std::vector<float>& widths, float room);
/// Places a price tag at a card's right edge, `below` units under the upper corner.
void HangTag(const VaelWorkshopKit::TagView& tag, float below);
