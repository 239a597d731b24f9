#pragma once
#include "engine/core/Decimal.h"
#include "play/economy/VaelSupplyWall.h"
#include "rules/economy/VaelUpgradeTree.h"
#include "rules/tools/VaelToolDefinition.h"
#include "screens/economy/ShopScreen.h"
#include "screens/economy/SupplyWallLesson.h"
#include "screens/economy/ToolDrag.h"
#include "services/crew/PlayerId.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>
#include <functional>
#include <utility>

class VaelDustInventory;
class VaelToolbelt;
class VaelWorkshopPop;

/// The shop before the supply wall. At the left hang tools and gear, at the right stands what the chosen one
/// can do and what can be done with it, and below lies the player's belt. On the player's object.
class VaelSupplyWallScreen final : public ShopScreen {
    COMPONENT(VaelSupplyWallScreen, ShopScreen);

public:
    Ref<VaelSupplyWall> wall; ///< that the player stands before; given by whoever opens it

    /// Whether a newcomer is to be shown how the first tool gets onto their belt. Whoever leads them through
    /// their first shift answers; without an answer nobody is taught.
    static std::function<bool()> WantsLesson;
    bool LessonActive() const { return IsOpen() && lesson.IsShown(); }

    /// Chooses a tool or a piece of gear by its id. False when it isn't sold here.
    bool Select(std::string_view id);
    /// Buys, takes or upgrades what is chosen.
    void Primary();
    /// Hangs a tool of the belt back onto the wall.
    void PutBack();
    void ChooseSlot(int slot);

    int TargetSlot() const { return slot; }

protected:
    void OnCreated() override;
    void OnOpened() override;
    void OnClosed() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;
    bool Lasts() override { return wall && Player(); }

private:
    using Kit = VaelWorkshopKit;
    static constexpr int Slots = 6;

    /// A tool, or a piece of gear.
    struct Card {
        std::string id;
        ToolPtr tool;
        const VaelUpgradeTree::Node* gear = nullptr;
        Ref<Element> place, lift;
        Ref<engine::Image> icon, plate, chip;
        Ref<engine::Text> name, state, chipText;
        Kit::TagView tag;
        Ref<VaelWorkshopPop> pop;
    };
    struct Cell {
        Ref<Element> place;
        Ref<engine::Image> ring, icon;
    };
    void BuildShelf(Kit& kit);
    void BuildRow(Kit& kit, Element& bay, std::span<const ToolPtr> row, float y);
    void FitRow(std::span<const Card> row, float y);
    void BuildGear(Kit& kit, Element& bay);
    void BuildBelt(Kit& kit);
    void ListenTo(Element& place, std::string id);
    Kit::Hints Keys() const;

    void RefreshCard(Card& card);
    void RefreshBelt();
    void RefreshDetails();
    ShopDetails DescribeTool(const Card& card);
    void DescribePurchase(const Card& card, ShopDetails& details) const;
    void DescribeMove(int from, const ToolPtr& there, ShopDetails& details) const;

    void Buy(const Card& card);
    void UseGear(const Card& card);
    bool Assign(std::string_view tool, int to);
    void Stow(int from);
    void Say(std::string text, bool error = false);

    void Teach();

    Card* Chosen();
    PlayerId Player() const;
    Decimal Funds() const;
    int Unlocked() const;
    bool SaveWorks() const;

    Ref<VaelDustInventory> inventory;
    Ref<VaelToolbelt> belt;

    SupplyWallLesson lesson;
    std::vector<Card> cards;
    bool opened = false; ///< and the chosen card isn't selected yet
    std::array<Cell, Slots> cells;
    std::string chosen; ///< a card's id
    int slot = 0;       ///< of the belt, that tools go to

    ToolDrag drag;
    Ref<engine::Text> against; ///< which tool the figures are compared with
};
