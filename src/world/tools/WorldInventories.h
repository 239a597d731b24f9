#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/StorageId.h"
#include "rules/records/VaelUpgradeSnapshot.h"
#include "rules/tools/VaelToolDefinition.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
#include "world/crew/CrewPace.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

class VaelWorld;
struct VaelLooseDustSnapshot;
struct VaelPlayerContainersSnapshot;

/// Who carries which tools on their belt, which one they hold, and how much dust is in whose containers.
/// Every tool has a container of its own, named like the tool; that of the held tool is the loaded one, which
/// takes the dust. Players are named by id, storages of vehicles and machines by theirs. Owned by the world;
/// main thread only.
class WorldInventories : public Topic {
public:
    static constexpr int SlotCount = VaelUpgradeSnapshot::SlotCount;
    template <class T> using ByTool = std::map<std::string, T, std::less<>>;

    static constexpr double FullBelowKilograms = 0.001; ///< of free room a container counts as full

    explicit WorldInventories(VaelWorld& world);

    // The loaded container, in kilograms
    double Kilograms(PlayerId player) const;
    double Capacity(PlayerId player) const; ///< 0 when the player holds nothing that collects
    double Space(PlayerId player) const;
    bool Full(PlayerId player) const; ///< less than a gram fits in
    /// Puts dust in, never beyond the capacity; returns what went in.
    double Add(PlayerId player, double kilograms);
    /// Puts dust into one of the player's containers, or takes it out when negative, as far as it goes.
    void ChangeContainer(PlayerId player, std::string_view tool, double kilograms);

    // The tool in hand
    ToolPtr HeldTool(PlayerId player) const;
    std::string HeldContainerId(PlayerId player) const; ///< empty with empty hands
    std::string LoadedContainerId(PlayerId player) const;
    /// Lends a tool from outside the belt for a trial, or takes it back with none.
    void SetTrialTool(PlayerId player, ToolPtr tool);

    // The belt
    bool OwnsTool(PlayerId player, std::string_view tool) const;
    int UnlockedSlots(PlayerId player) const; ///< 1 to 6
    int SelectedLoadoutSlot(PlayerId player) const;
    std::string LoadoutToolId(PlayerId player, int slot); ///< empty for an empty or locked slot
    ToolPtr LoadoutTool(PlayerId player, int slot);
    int LoadoutSlotOf(PlayerId player, std::string_view tool); ///< −1 when it isn't on the belt
    bool OnBelt(PlayerId player, std::string_view tool) const;
    int FreeSlot(PlayerId player, int wished); ///< the wished one, or the first; −1 on a full belt
    /// Takes the tool of a slot in hand. False for a locked slot.
    bool SelectLoadoutSlot(PlayerId player, int slot);
    /// Puts an owned tool into a slot and into the hand.
    Answer TryAssignTool(PlayerId player, std::string_view tool, int slot);
    Answer TryClearEquipmentSlot(PlayerId player, int slot);
    /// Clears the belt of a player who is new in this world. False for one who came back.
    bool StartEmptyHanded(PlayerId player);

    // All containers of a player
    double ContainerKilograms(PlayerId player, std::string_view tool) const;
    double ContainerCapacityKg(PlayerId player, std::string_view tool) const;
    double CapacityOf(PlayerId player, std::string_view tool) const; ///< with what only the loaded one has
    /// For the host: what a guest can have swept into one since it was last emptied, whatever they say.
    double MayHold(PlayerId player, std::string_view tool) const;
    int ContainerTier(PlayerId player, std::string_view tool) const;
    double ContainerMultiplier(int tier) const;
    double ContainerCapacityMultiplier(PlayerId player) const;
    /// What a shop says about a tier, without the player's upgrades.
    double ContainerCapacityAtTier(const VaelToolDefinition& tool, int tier) const;
    float CapsuleReachBonus(PlayerId player) const; ///< metres

    /// Call it before anything changes what a player holds: all dust of strokes made so far goes into the
    /// container that was loaded for them. `SwitchContainer` follows the change.
    void PinContainer(PlayerId player);
    void SwitchContainer(PlayerId player);

    // Equipment on trial
    void SetTrialEquipment(PlayerId player, double extraKilograms, float pickupReach);
    float TrialReach(PlayerId player) const; ///< metres; 0 without
    void Reinforce(CapsuleId capsule) { reinforced.insert(capsule); }
    bool Reinforced(CapsuleId capsule) const { return reinforced.contains(capsule); } ///< hardly bounces

    void GiveTool(PlayerId player, std::string_view tool);
    void DropMissingTools(PlayerId player); ///< from the player's belt: those that they don't own
    std::vector<PlayerId> Players() const;  ///< who own or carry anything

    // The records themselves, for purchases, saves and crewmates
    const VaelUpgradeSnapshot& Owned(PlayerId player) const { return Of(player).upgrades; }
    const ByTool<int>& ContainerTiers(PlayerId player) const { return Of(player).tiers; }
    VaelUpgradeSnapshot& PlayerUpgrades(PlayerId player);
    VaelUpgradeSnapshot& PlayerLoadout(PlayerId player); ///< with the slots made
    ByTool<int>& PlayerContainerTiers(PlayerId player);
    ByTool<double>& StoredContainers(PlayerId player); ///< kilograms in those that aren't loaded

    void Listen() override;
    void SetUp() override; ///< tells who came back with which tools
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

    Event<PlayerId> LoadoutChanged;  ///< the player
    Event<> Pinning;                 ///< what was swept so far must go into the loaded containers now
    Event<PlayerId, double> Spilled; ///< kilograms of the player's that their containers no longer hold

private:
    struct Carried;
    Carried CarriedBy(PlayerId player) const;
    void TakeOver(PlayerId guest, const Carried& carried);

    struct Player {
        VaelUpgradeSnapshot upgrades;
        bool returned = false; ///< the player's belt comes from the save
        ByTool<int> tiers;
        ByTool<double> stored;
        double kilograms = 0; ///< in the loaded container
        std::optional<std::string> loaded;
        ToolPtr trialTool;
        double trialCapacity = 0;
        float trialReach = 0;
        ByTool<CrewPace> swept; ///< for the host: kilograms into each of a guest's
    };
    const Player& Of(PlayerId player) const; ///< an empty one when unknown
    Player& At(PlayerId player);             ///< made when unknown
    ToolPtr ContainerTool(PlayerId player, std::string_view tool) const;
    struct Sweeping {
        double kilogramsASecond, keptSeconds; ///< as `CrewPace` needs them
    };
    Sweeping MostSwept(PlayerId player, std::string_view tool) const;
    void RestoreUpgrades(const VaelUpgradeSnapshot& saved);
    void RestoreContainers(const VaelPlayerContainersSnapshot& saved);
    void DistributeLegacyDust(PlayerId player, double kilograms);
    void FitContainers(PlayerId player);
    Answer MayChangeBelt() const;
    void CommitLoadout(PlayerId player);

    VaelWorld& world;
    std::map<PlayerId, Player> players;
    std::set<CapsuleId> reinforced;
};
