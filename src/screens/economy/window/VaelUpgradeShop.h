#pragma once
#include "play/player/LocalPlayer.h"
#include "screens/economy/ShopPanel.h"
#include "screens/economy/window/InventoryPage.h"
#include "screens/economy/window/ShopOffer.h"
#include "services/crew/PlayerId.h"
#include "ui/screen/Screen.h"
#include "ui/survey/VaelSurveyKit.h"

namespace engine {
class ScrollView;
}

/// The shop window that opens when the player uses a station that they are trying out, such as the equipment
/// kiosk: what is sold at the left, details of the chosen thing at the right, and the player's tools and belt
/// on a second page. In test mode it lists more equipment, most of it for free trials. It is a component of
/// the player's object.
class VaelUpgradeShop final : public Screen {
    COMPONENT(VaelUpgradeShop, Screen);
    VaelUpgradeShop() {
        shade = 0;
        hidesBanner = true;
    }

public:
    void ShowPage(bool inventory);
    void SelectCategory(ShopOffer::Category wanted);
    void Choose(size_t offer);
    /// Buys, equips or tries the chosen thing, or switches it on or off.
    void Act();

    // The belt
    int TargetSlot() const { return slot; } ///< the slot that tools go to
    void ChooseSlot(int to);
    void Equip(std::string_view tool, int to);
    void ClearSlot(int from);

    PlayerId Player() const;
    int Unlocked() const;
    bool SaveWorks() const;
    const std::string& LastMessage() const { return message; }

protected:
    void OnCreated() override;
    void OnOpened() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;
    void OnClosed() override { inventory.EndDrag(); }
    bool Lasts() override { return WorldOf(*this) != nullptr; }

private:
    using Kit = VaelSurveyKit;
    static constexpr int Chips = 6;

    struct Line {
        ShopOffer offer;
        Kit::RowView row;
        Ref<engine::Text> state;
        Ref<engine::Image> face; ///< the card's background; null for a row
        int number = 0;          ///< place among the visible rows, from 1; 0: hidden
    };
    struct Chip {
        Ref<engine::Button> button;
        Ref<Graphic> box;
        Ref<engine::Text> label;
        Ref<engine::Image> icon;
    };
    /// What the six small boxes under the figures show.
    enum class ChipRow : uint8_t { None, Slots, Belt, Jetpack };
    struct Details : ShopDetails {
        ChipRow chips = ChipRow::None;
    };

    void BuildOffers(Kit& kit);
    void MakeCard(Kit& kit, Line& line) const;
    void BuildDetails(Kit& kit);
    VaelWorkshopKit::Hints Keys() const;

    bool Testing() const;
    bool Listed(const ShopOffer& offer) const { return Testing() || offer.Sold(); }
    void ShowState(const Line& line) const;
    void ShowDetails();
    void ShowChips(ChipRow kind, const ShopOffer& offer);
    Details Describe(const ShopOffer& offer) const;
    void DescribeTool(const ShopOffer& offer, Details& details) const;
    void DescribeTrial(const ShopOffer& offer, Details& details) const;

    void Try(const ShopOffer& offer);
    void Say(std::string text, bool error = false);

    InventoryPage inventory{*this};
    bool inventoryShown = false, testing = false, focusWanted = false;
    ShopOffer::Category category = ShopOffer::Tools;
    std::vector<Line> lines;
    ShopCards shopCards;
    size_t chosen = 0;
    int pointed = -1; ///< row under the pointer, whose details are shown meanwhile; −1: none
    int slot = 0;
    std::string message;
    bool messageIsError = false;

    Kit::Heading heading;
    std::array<Kit::TabView, 2> pageTabs;
    std::array<Kit::TabView, ShopOffer::Categories> categoryTabs;
    std::array<Ref<Element>, 2> pages;
    Ref<Element> list;
    Ref<ScrollView> scroll;
    Ref<engine::Text> funds, status, kind, name, summary, chipCaption, hint;
    Ref<engine::Image> picture;
    Ref<VaelShopConceptIcon> symbol;
    std::array<Kit::StatView, 3> stats;
    std::array<Chip, Chips> chips;
    Kit::ActionView action;
};
