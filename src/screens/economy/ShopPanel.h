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
    std::optional<VaelUpgradeTree::Glyph> sign; ///< instead of a picture
    bool dim = false;                           ///< dims the picture: it can't be bought yet
    ShopStats::Rows stats;
    std::string needs;                ///< requirements, one a line; tall panels show them
    std::string action, second, hint; ///< a button without text is hidden
    bool ready = false, secondReady = false, hintIsError = false;
    bool saveFailed = false; ///< nothing can be bought
};

/// The parts that all shops share: the title, the crew's money, and at the right the panel that shows the
/// chosen thing with one or two buttons.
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
    /// `height` is the panel's; in a tall panel the picture gets all remaining space.
    Plates Build(VaelWorkshopKit& kit, Element& stage, std::string_view title, float height, Deed first,
                 Deed second = {});
    void Show(const ShopDetails& details, const Decimal& funds);
    void Pop(); ///< makes the picture jump, because another thing was chosen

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
    double messageUntil = 0; ///< unscaled time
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
    Ref<engine::Image> icon; ///< instead of the symbol
    Ref<engine::Text> title, summary, state;
    Ref<Element> pips;
    VaelWorkshopKit::TagView tag;
    int level = 0, most = 0;

    void Build(VaelWorkshopKit& kit, Element& bay, std::string_view id, std::string_view name,
               std::string_view summary, VaelUpgradeTree::Glyph sign, int pipCount);
    void ShowIcon(VaelWorkshopKit& kit, const std::string& path, float turn);
    void Place(float y, float height);
    void PlaceWords(float x, float room, float height);
    /// The height of each row when this many share the room.
    static float Share(float room, size_t rows) { return std::min((room + Gap) / float(rows) - Gap, 165.0f); }
    /// With a price, the card gets a price tag; without one, it shows `otherwise`.
    void SetPrice(const std::optional<Decimal>& price, bool affordable, std::string_view otherwise);
    void Mark(bool picked, bool locked);
};

/// What a tool can do, with the difference from another tool if one is given.
ShopStats::Rows ToolFigures(const VaelToolDefinition& tool, const VaelToolDefinition* other = nullptr);

/// Shows the sprite at a path; an empty path shows nothing.
void ShowPicture(engine::Image& image, const std::string& path, float turn = 0);
/// Takes the widths that names in a row need and returns those that they get: all equal, if that is enough.
/// Otherwise long names get some of the room of short ones, because letters can't shrink further in small
/// windows.
void ShareRoom(std::vector<float>& widths, float room);
/// Places a price tag at the upper right corner of a card, `below` units under it.
void HangTag(const VaelWorkshopKit::TagView& tag, float below);
