#pragma once
#include "Game.h"
#include "rules/records/Ids.h"
#include "rules/records/VaelCargo.h"

#include <string>
#include <string_view>

class VaelWorld;

/// What players are told of machines, in their language. Part of `WorldMachines`.
class MachineTexts {
public:
    explicit MachineTexts(VaelWorld& world) : world(world) {}

    std::string OutfeedStop(StructureId id) const;           ///< why what it holds can't leave; empty: it can
    std::string Status(StructureId id) const;                ///< what keeps it from working; empty: nothing
    std::string ProcessorActivity(StructureId id) const;     ///< that, or what it is doing
    static std::string_view CargoName(VaelCargo cargo);      ///< "vael dust"
    static std::string_view CargoShortName(VaelCargo cargo); ///< "dust"

private:
    VaelWorld& world;
};
