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
    /// `height` is the panel's. Between its rows and the first button may be room for more.
    Plates Build(VaelWorkshopKit& kit, Element& stage, std::string_view title, float height, Deed first,
                 Deed second = {}, float room = 0);
    void Show(const ShopDetails& details, const Decimal& funds);
    void Pop(); ///< the picture: another thing was chosen

    /// In place of the hint, until it is cleared or some seconds are over.
    void Say(std::string text, bool error, double seconds = 1e9);
    void Clear() { message.clear(); }
    const std::string& Message() const { return message; }

private:
    ShopHead head;
    Ref<engine::Text> category, name, summary, status;
    Ref<engine::Image> picture;
    Ref<VaelTreeGlyph> sign;
    ShopStats stats;
    Ref<engine::Button> first, second;
    float buttonsY = 0;
    std::string message;
    bool messageIsError = false;
    double messageUntil = 0; ///< unscaled time
};

/// A line for something that is bought level by level.
struct UpgradeRow {
    static constexpr float X = 16, Width = 1088, Height = 50, Step = 58;

    Ref<engine::Image> plate;
    Ref<VaelTreeGlyph> glyph;
    Ref<engine::Text> title, state;
    Ref<Element> pips;
    VaelWorkshopKit::TagView tag;
    int level = 0, most = 0;

    void Build(VaelWorkshopKit& kit, Element& bay, std::string_view id, std::string_view name, float y,
               VaelUpgradeTree::Glyph sign, int pipCount);
    /// With a price the card wears a tag, otherwise its state.
    void SetPrice(const std::optional<Decimal>& price, bool affordable, std::string_view otherwise);
    void Mark(bool picked, bool locked);
};

/// What a tool can do, with how much more or less that is than what another one can.
ShopStats::Rows ToolFigures(const VaelToolDefinition& tool, const VaelToolDefinition* other = nullptr);

/// Shows a sprite by its path, or nothing without one.
void ShowPicture(engine::Image& image, const std::string& path, float turn = 0);
/// Hangs a price tag on the upper right corner of a card, so far below it.
void HangTag(const VaelWorkshopKit::TagView& tag, float below);
