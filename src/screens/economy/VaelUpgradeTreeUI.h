#pragma once
#include "engine/core/Decimal.h"
#include "play/player/LocalPlayer.h"
#include "rules/economy/VaelUpgradeTree.h"
#include "rules/tools/VaelToolDefinition.h"
#include "screens/economy/ShopScreen.h"
#include "services/crew/PlayerId.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>
#include <optional>

class VaelTreeGlyph;
class VaelWorkshopPop;

/// The upgrade matrix: at the left the upgrades of one branch of the tree, at the right what the chosen one
/// does, costs and needs. It is a component of the player's object.
class VaelUpgradeTreeUI final : public ShopScreen {
    COMPONENT(VaelUpgradeTreeUI, ShopScreen);

public:
    /// Chooses an upgrade and shows its branch. Returns false for the core and for unknown ids.
    bool Pick(std::string_view node);
    /// Buys the next level of the chosen upgrade.
    void InstallPicked();
    void StepBranch(int step);

protected:
    void OnOpened() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;
    bool Lasts() override { return WorldOf(*this) != nullptr; }

private:
    using Kit = VaelWorkshopKit;
    using Branch = VaelUpgradeTree::Branch;
    using Node = VaelUpgradeTree::Node;
    static constexpr int Branches = 6; ///< including the core, which has no tab

    struct Row : UpgradeRow {
        const Node* node = nullptr;
        ToolPtr tool;      ///< the tool whose container it upgrades, if any
        bool open = false; ///< its requirements are met
        std::optional<Decimal> price;
    };

    void BuildRow(Kit& kit, Element& bay, const Node& node);
    void ShowBranch(Branch to);
    void ShowDetails();

    Row* Picked();
    const Row* FirstToInstall(Branch in) const;
    bool CanInstall(const Row& row) const;
    std::string Effect(const Row& row, int level) const;
    std::string Requirements(const Row& row) const;
    std::string ActionLabel(const Row& row) const;

    PlayerId Player() const;

    std::vector<Row> rows;
    bool opened = false; ///< just opened: the picked row must still be selected
    std::array<Kit::TabView, Branches> tabs;
    std::array<std::string, Branches> pickedIn; ///< the upgrade last picked in each branch
    Branch branch = Branch::Containers;

    Ref<engine::Text> progress;
};
