#pragma once
#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/tools/hand/VaelBrush.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"

/// The player on the moon with three tools on their belt: the extra wide broom, which they hold, the
/// household broom, and the building tool. They look at the ground in front of their feet.
class SweepingGame : public TestGame {
public:
    SweepingGame() : TestGame(true) {
        auto& loadout = World().inventories.PlayerLoadout(Id);
        loadout.tools = {{"household_broom"}, {"building_tool"}, {"extra_wide_broom"}};
        World().inventories.SetTrialEquipment(Id, 20, 0); // so that sweeping doesn't fill the container
        loadout.slots = {"extra_wide_broom", "household_broom", "building_tool"};
        World().upgrades.SetTreeLevels(Id, {{"gear.belt", 2}});
        belt.RefreshOwnership();
        belt.SelectSlot(0);
        LookDown(35);
    }
    ~SweepingGame() {
        Use(false);
        Frames(1);
    }

    const PlayerId Id = PlayerId::Host();

    void LookDown(float degrees) {
        Player().Face(Player().Heading(), degrees);
        Frames(2);
    }
    void Use(bool on) { Input::SetMouseButton(MouseButton::Left, on); }
    SceneObject& Eyes() const { return Player().viewCamera->Object(); }

    VaelBrush& brush = *Player().Object().Get<VaelBrush>();
    VaelToolbelt& belt = *Player().Object().Get<VaelToolbelt>();
    VaelDustInventory& inventory = *Player().Object().Get<VaelDustInventory>();
};
