#pragma once
#include "Game.h"
#include "rules/records/Ids.h"
#include "rules/records/VaelCargo.h"

#include <string>
#include <string_view>

class VaelWorld;

/// Texts about the state of machines, in the player's language. Part of `WorldMachines`.
class MachineTexts {
public:
    explicit MachineTexts(VaelWorld& world) : world(world) {}

    /// Why a structure's dust or product can't leave it by belt. Empty if it can, if there is none, or if a
    /// belt is connected and the machine still has room for more product.
    std::string OutfeedStop(StructureId id) const;
    std::string Status(StructureId id) const;                ///< what is wrong with it; empty if nothing is
    std::string ProcessorActivity(StructureId id) const;     ///< its `Status`, or else what it is doing
    static std::string_view CargoName(VaelCargo cargo);      ///< "vael dust"
    static std::string_view CargoShortName(VaelCargo cargo); ///< "dust"

private:
    VaelWorld& world;
};
