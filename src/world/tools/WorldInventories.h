#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/tools/VaelToolDefinition.h"
#include "world/tools/VaelUpgradeSnapshot.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

class VaelWorld;

/// Who carries which tools on his belt, which one he holds, and how much dust is in whose containers. Every
/// tool has a container of its own, named like the tool; that of the held tool is the loaded one, which takes
/// the dust. Players are named by id, storages of vehicles and machines by theirs. Owned by the world; main
/// thread only.
class WorldInventories {
public:
    static constexpr int SlotCount = VaelUpgradeSnapshot::SlotCount;
    template <class T> using ByTool = std::map<std::string, T, std::less<>>;

    explicit WorldInventories(VaelWorld& world);

    /// Whether a text can name a player: not blank, at most 128 characters.
    static bool ValidInventoryId(std::string_view id);

    // The loaded container, in kilograms
    double Kilograms(std::string_view player) const;
    double Capacity(std::string_view player) const; ///< 0 when he holds nothing that collects
    double Space(std::string_view player) const;
    bool Full(std::string_view player) const; ///< less than a gram fits in
    /// Puts dust in, never beyond the capacity; returns what went in.
    double Add(std::string_view player, double kilograms);
    /// Puts dust into one of his containers, or takes it out when negative, as far as it goes.
    void ChangeContainer(std::string_view player, std::string_view tool, double kilograms);

    // The tool in hand
    ToolPtr HeldTool(std::string_view player) const;
    std::string HeldContainerId(std::string_view player) const; ///< empty with empty hands
    std::string LoadedContainerId(std::string_view player) const;
    /// Lends a tool from outside the belt, or takes it back with none.
    void SetPrototypeTool(std::string_view player, ToolPtr tool);

    // The belt
    bool OwnsTool(std::string_view player, std::string_view tool) const;
    int UnlockedSlots(std::string_view player) const; ///< 1 to 6
    int SelectedLoadoutSlot(std::string_view player) const;
    std::string LoadoutToolId(std::string_view player, int slot); ///< empty for an empty or locked slot
    ToolPtr LoadoutTool(std::string_view player, int slot);
    int LoadoutSlotOf(std::string_view player, std::string_view tool); ///< −1 when it isn't on the belt
    /// Takes the tool of a slot in hand. False for a locked slot.
    bool SelectLoadoutSlot(std::string_view player, int slot);
    /// Puts an owned tool into a slot and into the hand. The message says what happened or why not, in the
    /// player's language.
    bool TryAssignTool(std::string_view player, std::string_view tool, int slot, std::string& message);
    bool TryClearEquipmentSlot(std::string_view player, int slot, std::string& message);
    /// Clears the belt of a player who is new in this world. False for one who came back.
    bool StartEmptyHanded(std::string_view player);

    // All containers of a player
    double ContainerKilograms(std::string_view player, std::string_view tool) const;
    double ContainerCapacityKg(std::string_view player, std::string_view tool) const;
    int ContainerTier(std::string_view player, std::string_view tool) const;
    double ContainerMultiplier(int tier) const;
    double ContainerCapacityMultiplier(std::string_view player) const;
    /// What a shop says about a tier, without the player's upgrades.
    double ContainerCapacityAtTier(const VaelToolDefinition& tool, int tier) const;
    float CanisterReachBonus(std::string_view player) const; ///< metres

    /// Before anything changes what a player holds: all dust of strokes made so far goes into the container
    /// that was loaded for them. `SwitchContainer` follows the change.
    void PinContainer(std::string_view player);
    void SwitchContainer(std::string_view player);

    // Test equipment
    void SetPrototypeEquipment(std::string_view player, double extraKilograms, float pickupReach);
    float PrototypeReach(std::string_view player) const; ///< metres; 0 without

    // The records themselves, for purchases, saves and crewmates
    VaelUpgradeSnapshot& PlayerUpgrades(std::string_view player);
    VaelUpgradeSnapshot& PlayerLoadout(std::string_view player); ///< with the slots made
    ByTool<int>& PlayerContainerTiers(std::string_view player);
    ByTool<double>& StoredContainers(std::string_view player); ///< kilograms in those that aren't loaded
    void Restore(VaelUpgradeSnapshot saved);                   ///< of a player who has been here before

    /// A dust storage of a vehicle or machine.
    struct Storage {
        double kilograms = 0, capacity = 0;
    };
    Storage* FindStorage(std::string_view id);

    Event<std::string_view> LoadoutChanged; ///< the player

private:
    struct Player {
        VaelUpgradeSnapshot upgrades;
        bool returned = false; ///< his belt comes from the save
        ByTool<int> tiers;
        ByTool<double> stored;
        double kilograms = 0; ///< in the loaded container
        std::optional<std::string> loaded;
        ToolPtr prototypeTool;
        double prototypeCapacity = 0;
        float prototypeReach = 0;
    };
    const Player& Of(std::string_view player) const; ///< an empty one when unknown
    Player& At(std::string_view player);             ///< made when unknown
    ToolPtr ContainerTool(std::string_view player, std::string_view tool) const;
    bool RefusedBySave(std::string& message) const;
    void CommitLoadout(std::string_view player);

    VaelWorld& world;
    std::map<std::string, Player, std::less<>> players;
    std::map<std::string, Storage, std::less<>> storages;
};
