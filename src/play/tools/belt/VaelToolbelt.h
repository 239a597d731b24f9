#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/input/Cursor.h"
#include "engine/scene/Component.h"
#include "engine/tasks/Routine.h"
#include "rules/records/VaelUpgradeSnapshot.h"
#include "rules/tools/VaelToolDefinition.h"

#include <optional>
#include <string_view>

class VaelWalker;
class VaelWorld;

/// The six quick slots of the player at this computer. Selects one of them, by number keys, the wheel, a
/// gamepad or clicks, and puts its tool into the player's hand. What is in the slots comes from the world. On
/// the player's object, beside the walker and the `VaelBrush`.
class VaelToolbelt final : public Component {
    COMPONENT(VaelToolbelt);

public:
    static constexpr int Capacity = VaelUpgradeSnapshot::SlotCount;

    // What is in the slots, counted from 0
    int SelectedIndex() const { return selectedIndex; }
    int Unlocked() const; ///< how many slots the player may use
    ToolPtr ToolAtSlot(int index) const;
    bool IsOwned(int index) const { return ToolAtSlot(index) != nullptr; } ///< there is a tool in it
    ToolPtr SelectedTool() const; ///< the tool on trial, or that of the selected slot
    bool BrushEquipped() const { return SelectedTool() != nullptr; }
    bool IsTrialEquipped() const { return trialTool != nullptr; }
    PlayerId Player() const;

    /// Takes the tool of a slot in hand, and gives back one on trial. False for a locked slot.
    bool SelectSlot(int index);
    /// The same for a tap or click on the slot, which counts only while the player is free to act.
    bool SelectSlotFromUi(int index);
    /// The same for the slot whose number key has just gone down; false when none has.
    bool SelectByKey();

    /// Holds a tool on trial, from outside the slots, until a slot is selected or `ClearTrial` is called.
    void EquipTrial(ToolPtr tool);
    void ClearTrial() { EquipTrial(nullptr); }

    /// Reads the selected slot from the world again, and takes its tool in hand. This also happens by itself
    /// when the player's tools or upgrades have changed.
    void RefreshOwnership();
    /// Raised when the selection, a tool or the number of slots may have changed.
    Event<> Changed;

    /// Makes the models of all tools in the slots, one per frame, so that changing tools doesn't stutter. The
    /// loading screen calls this, and waits while `WarmingTools` is true.
    void WarmTools();
    Event<std::string_view> Warmed; ///< passes the tools' names, as the display shows them
    bool WarmingTools() const { return warming && Running(); }

    void Update();
    void LateUpdate();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override;

private:
    void Follow(VaelWorld* world);
    void OnPlayerChanged(PlayerId player);
    void TakeInHand();
    bool MaySelect() const;
    void ReadWheel();
    void FreeCursorWithAlt();
    void ReturnCursor();
    Routine WarmOneByOne();

    Ref<VaelWalker> walker;
    Ref<VaelWorld> followed;
    int selectedIndex = 0;
    ToolPtr trialTool;
    bool warming = false;
    std::optional<CursorMode> cursorBefore; ///< the cursor's mode before Alt freed it
};
