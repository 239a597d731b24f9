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

/// The shop at the supply wall: tools and gear at the left, details and actions of the chosen one at the
/// right, the player's belt below. It is a component of the player's object.
class VaelSupplyWallScreen final : public ShopScreen {
    COMPONENT(VaelSupplyWallScreen, ShopScreen);

public:
    Ref<VaelSupplyWall> wall; ///< the wall that the player uses; set it before opening

    /// Whether a new player should be shown how to put their first tool on their belt. Set by the code that
    /// guides them through their first shift; if it isn't set, there is no lesson.
    static std::function<bool()> WantsLesson;
    bool LessonActive() const { return IsOpen() && lesson.IsShown(); }

    /// Chooses a tool or a piece of gear by its id. Returns false if it isn't sold here.
    bool Select(std::string_view id);
    /// Buys or upgrades the chosen thing, or switches it on or off. A tool that the player owns goes into the
    /// chosen belt slot.
    void Primary();
    /// Returns the chosen tool from the belt to the wall; if it isn't on the belt, the tool in the chosen
    /// slot.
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
    void ListenTo(Element& place, std::string id, std::function<void()> act);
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
    bool opened = false; ///< just opened: the chosen card must still be selected
    std::array<Cell, Slots> cells;
    std::string chosen; ///< id of a card
    int slot = 0;       ///< belt slot for the next tool

    ToolDrag drag;
    Ref<engine::Text> against; ///< name of the tool that the numbers are compared with
};
