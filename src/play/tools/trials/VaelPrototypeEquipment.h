#pragma once
#include "engine/core/Event.h"
#include "play/player/prompts/Interaction.h"
#include "play/tools/trials/TrialScan.h"
#include "rules/places/MoonPlace.h"
#include "rules/records/Ids.h"
#include "rules/records/StorageId.h"
#include "rules/tools/VaelToolDefinition.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/text/Answer.h"

#include <map>
#include <optional>

class TrialPlacing;
class VaelDustInventory;
class VaelPrototypeCargo;
class VaelPrototypeStation;
class VaelPrototypeVehicle;

/// Lends the player tools, vehicles, gear for the suit and stations to try out. It belongs to test mode,
/// which only tests and `picture` switch on. On the player's object.
class VaelPrototypeEquipment final : public Interaction {
    COMPONENT(VaelPrototypeEquipment, Interaction);

public:
    bool testing = false; ///< test mode: the shop lends what it offers, and sells only gear for the suit
    Event<> ShopAsked;    ///< raised when the player uses a station that opens the shop

    /// Starts the trial of an item. `category` is the shop's: 0 tools, 1 vehicles, 2 what is worn, 3
    /// stations. `row` is the item's row in that category's table.
    Answer Begin(int category, int row);
    void ClearTests(); ///< takes everything under trial away

    int ActiveTool() const { return tool; }                 ///< its row; −1: none
    float Energy() const { return energy; }                 ///< of the tools' battery, percent
    float BrushCondition() const { return brushCondition; } ///< percent
    VaelPrototypeVehicle* Vehicle() const;

    // For stations and vehicles on trial
    void CycleTool();
    void ServiceTools();
    /// Charges the tools' battery with up to `available` percent, and returns how much it took.
    float Recharge(float available);
    void Scan(DVec3 centre, float range) { scan.Show(Player(), centre, range); }
    /// Packs up to `most` kilograms of the player's dust into a new capsule, and puts that capsule at
    /// `there`.
    bool Pack(double most, const MoonPlace& there);
    bool PackAtPlayer(double most); ///< on free ground near the player
    void Notify(std::string_view text) const;
    /// The id of a hopper or rack on trial, the same on all computers.
    StorageId StorageFor(std::string_view kind, int row) const;

    /// Places a station on trial, by its row in the equipment table. Removes an earlier one of the same row.
    void Place(int station, const MoonPlace& there);

    void Offer(Prompts& prompts) override;
    void Update();

protected:
    void OnDisabled() override;

private:
    VaelWalker& Player() const;
    PlayerId Id() const;
    VaelDustInventory& Dust() const;

    void EquipTool(int row);
    void LeaveTool();
    void Wear(int row);
    void TakeOff();
    Answer Spawn(int row);
    void ApplyModifiers() const;
    void UseWorn(Prompts& prompts);
    void UseTool(Prompts& prompts);
    void WearDown(float seconds);
    std::optional<MoonPlace> FreeSpot() const;

    int tool = -1, toolBefore = 0, worn = -1;
    std::shared_ptr<VaelToolDefinition> held;                ///< the tool that the player tries now
    float freshRate = 0;                                     ///< its `removalRate` with a new brush
    float energy = 100, reserve = 100, brushCondition = 100; // percent; `reserve`: of the battery pack
    Ref<SceneObject> gear;
    Ref<VaelPrototypeCargo> sling;
    Ref<VaelPrototypeVehicle> vehicle;
    std::map<int, Ref<VaelPrototypeStation>> stations; ///< by row
    std::map<CapsuleId, std::string> labels;
    TrialScan scan;
};
