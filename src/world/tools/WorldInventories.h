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

/// The tools on each player's tool belt, the one in their hand, and the dust in their containers. Each tool
/// that collects dust has a container of its own, with the tool's id. The container of the tool in hand is
/// the loaded one, which receives the dust. Owned by the world; main thread only.
class WorldInventories : public Topic {
public:
    static constexpr int SlotCount = VaelUpgradeSnapshot::SlotCount;
    template <class T> using ByTool = std::map<std::string, T, std::less<>>;

    static constexpr double FullBelowKilograms = 0.001; ///< a container with no more room than this is full

    explicit WorldInventories(VaelWorld& world);

    // Dust, in kilograms: in the loaded container, unless a tool is named
    double Kilograms(PlayerId player) const;
    double Capacity(PlayerId player) const; ///< 0 if the player holds no tool that collects dust
    double Space(PlayerId player) const;
    bool Full(PlayerId player) const; ///< whether no more than a gram fits in
    /// Puts in as much of the dust as fits, and returns how much that was.
    double Add(PlayerId player, double kilograms);
    /// Adds dust to one of the player's containers, or removes it if `kilograms` is negative, as far as
    /// possible.
    void ChangeContainer(PlayerId player, std::string_view tool, double kilograms);

    // The tool in hand
    ToolPtr HeldTool(PlayerId player) const;
    std::string HeldContainerId(PlayerId player) const; ///< empty with empty hands
    std::string LoadedContainerId(PlayerId player) const;
    /// Lends the player a tool to try, which takes the place of the one in hand. Null takes it back.
    void SetTrialTool(PlayerId player, ToolPtr tool);

    // The tool belt
    bool OwnsTool(PlayerId player, std::string_view tool) const;
    int UnlockedSlots(PlayerId player) const; ///< 1 to 6
    int SelectedLoadoutSlot(PlayerId player) const;
    std::string LoadoutToolId(PlayerId player, int slot); ///< empty for an empty or locked slot
    ToolPtr LoadoutTool(PlayerId player, int slot);
    int LoadoutSlotOf(PlayerId player, std::string_view tool); ///< −1 when it isn't on the tool belt
    bool OnBelt(PlayerId player, std::string_view tool) const;
    /// Returns the wished slot if it is unlocked and empty, otherwise the first such slot; −1 if there is
    /// none.
    int FreeSlot(PlayerId player, int wished);
    /// Puts the tool of a slot into the player's hand. False for a locked slot.
    bool SelectLoadoutSlot(PlayerId player, int slot);
    /// Puts an owned tool into a slot and into the hand.
    Answer TryAssignTool(PlayerId player, std::string_view tool, int slot);
    Answer TryClearEquipmentSlot(PlayerId player, int slot);
    /// Returns whether a player is new in this world. If so, it also clears their tool belt, unless the last
    /// save has failed.
    bool StartEmptyHanded(PlayerId player);

    // All containers, and what upgrades add
    double ContainerKilograms(PlayerId player, std::string_view tool) const;
    double ContainerCapacityKg(PlayerId player, std::string_view tool) const;
    /// `ContainerCapacityKg`, and what `SetTrialEquipment` adds to the loaded container.
    double CapacityOf(PlayerId player, std::string_view tool) const;
    /// The most dust that can be in a container now. For this computer's own player it is what the container
    /// holds; for a guest, what they can have swept into it and not yet taken out.
    double MayHold(PlayerId player, std::string_view tool) const;
    int ContainerTier(PlayerId player, std::string_view tool) const;
    double ContainerMultiplier(int tier) const;
    double ContainerCapacityMultiplier(PlayerId player) const;
    /// The capacity of a tool's container at a tier, without the player's upgrades.
    double ContainerCapacityAtTier(const VaelToolDefinition& tool, int tier) const;
    float CapsuleReachBonus(PlayerId player) const; ///< metres

    /// Call `PinContainer` before changing which tool a player holds, and `SwitchContainer` after it. So the
    /// dust of earlier strokes still goes into the container of the tool that made them.
    void PinContainer(PlayerId player);
    void SwitchContainer(PlayerId player);

    // Equipment on trial
    void SetTrialEquipment(PlayerId player, double extraKilograms, float pickupReach);
    float TrialReach(PlayerId player) const; ///< metres; 0 without a trial
    void Reinforce(CapsuleId capsule) { reinforced.insert(capsule); }
    /// Whether the capsule is reinforced: then it hardly bounces.
    bool Reinforced(CapsuleId capsule) const { return reinforced.contains(capsule); }

    // What players own
    void GiveTool(PlayerId player, std::string_view tool);
    void DropMissingTools(PlayerId player); ///< takes tools that the player doesn't own off the tool belt
    std::vector<PlayerId> Players() const;  ///< everybody with a record here

    // The records themselves, for purchases, crewmates and tests
    const VaelUpgradeSnapshot& Owned(PlayerId player) const { return Of(player).upgrades; }
    const ByTool<int>& ContainerTiers(PlayerId player) const { return Of(player).tiers; }
    VaelUpgradeSnapshot& PlayerUpgrades(PlayerId player);
    VaelUpgradeSnapshot& PlayerLoadout(PlayerId player); ///< `PlayerUpgrades`, but never without slots
    ByTool<int>& PlayerContainerTiers(PlayerId player);
    ByTool<double>& StoredContainers(PlayerId player); ///< kilograms in those that aren't loaded

    void Listen() override;
    void SetUp() override; ///< raises `LoadoutChanged` for everybody in the save
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

    Event<PlayerId> LoadoutChanged; ///< this player's tool belt has changed
    Event<> Pinning; ///< listeners must now put all dust swept so far into the loaded containers
    Event<PlayerId, double> Spilled; ///< kilograms that no longer fit into the player's containers

private:
    struct Carried;
    Carried CarriedBy(PlayerId player) const;
    void TakeOver(PlayerId guest, const Carried& carried);

    struct Player {
        VaelUpgradeSnapshot upgrades;
        bool returned = false; ///< whether the player was in the save
        ByTool<int> tiers;
        ByTool<double> stored;
        double kilograms = 0; ///< in the loaded container
        /// The id of the loaded container; none until it is needed.
        std::optional<std::string> loaded;
        ToolPtr trialTool;
        double trialCapacity = 0;
        float trialReach = 0;
        ByTool<CrewPace> swept; ///< for the host: how much a guest can have swept into each container
    };
    const Player& Of(PlayerId player) const; ///< an empty record for an unknown player
    Player& At(PlayerId player);             ///< adds a record for an unknown player
    ToolPtr ContainerTool(PlayerId player, std::string_view tool) const;
    struct Sweeping {
        double kilogramsASecond, keptSeconds; ///< the arguments of `CrewPace`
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
