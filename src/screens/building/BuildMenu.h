#pragma once
#include "Game.h"
#include "engine/ui/ScrollView.h"
#include "rules/building/BuildCards.h"
#include "screens/building/BuildDetails.h"
#include "screens/economy/ShopKit.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>
#include <set>

class VaelDepotBuilder;

/// Cards of everything that players can choose to build, by category, with the details of one. Choosing a
/// card lets the player place that piece. On the player's object, beside the `VaelDepotBuilder` that opens
/// it.
class BuildMenu final : public Screen {
    COMPONENT(BuildMenu, Screen);
    BuildMenu();

public:
    /// Shows a category, by its index in `BuildCard::Categories`; −1 shows "Recent" if it has cards,
    /// otherwise "Services".
    void Show(int category);
    int Category() const { return category; }
    /// The kind whose details are shown.
    int Shown() const { return details.Kind(); }
    void ChooseStyle(int style);
    /// Builds the menu before it is first opened, so that it then opens without a delay.
    void Warm();

protected:
    void OnCreated() override;
    void OnOpened() override;
    void Build() override;
    void Refresh() override;
    void ReadKeys() override;
    void Animate() override;

private:
    using Kit = VaelWorkshopKit;
    struct Card {
        BuildCard what;
        Ref<Element> place, lift;
        Ref<engine::Image> back, light, art, label;
        Ref<Text> name;
        Kit::TagView tag;
        Ref<VaelWorkshopHover> hover;
    };
    struct Section {
        std::string_view name; ///< English
        Ref<Element> place, chevron;
        Ref<Text> title;
        Ref<VaelWorkshopHover> hover;
    };
    struct Chip {
        Ref<Element> lift;
        Ref<engine::Image> label;
        Ref<Text> name;
        Ref<VaelWorkshopHover> hover;
    };
    void BuildTabs(Kit& kit, Element& plate);
    Element& BuildList(Kit& kit, Element& bay);
    void BuildCards(Kit& kit, Element& content);
    void BuildSections(Kit& kit, Element& content);
    void BuildStyles(Kit& kit, Element& content);

    void LayOut();
    /// Places cards in rows, the first one at `y`, and returns where the next row would begin. If `rows` is
    /// 0, each row has room for four cards; otherwise the cards fill that many rows.
    float PlaceRows(std::span<Card* const> shown, float y, size_t rows, float height);
    static void PlaceCard(Card& card, float x, float y, Vec2 size);
    void Fold(std::string_view section);
    void Point(int kind); ///< shows the details of a kind; 0: soon returns to the chosen one
    void Choose(int kind);
    Card* Find(int kind);

    Ref<VaelDepotBuilder> builder;
    std::vector<Card> cards;
    std::vector<Section> sections;
    std::vector<Chip> chips;
    std::array<Kit::TabView, BuildCard::Categories.size()> tabs;
    Ref<Element> list, styles;
    Ref<ScrollView> scroll;
    ShopHead head;
    Ref<Text> nothingRecent;
    std::array<Ref<engine::Image>, 8> vacant; ///< empty cards in "Recent", for what the player builds next
    Ref<Element> chosenPlate;                 ///< hidden while there is nothing to choose
    BuildDetails details;

    std::set<std::string, std::less<>> folded; ///< names of the folded sections, in English
    int category = -1, chosen = 0;
    int styleShown = -1;
    double revertAt = 0; ///< when the details return to the chosen kind, in unscaled time; 0: never
};
