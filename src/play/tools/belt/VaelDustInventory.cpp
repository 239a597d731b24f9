#include "play/tools/belt/VaelDustInventory.h"
#include "engine/maths/Scalar.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "services/crew/VaelCrew.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldDeposits.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldInventories.h"

void VaelDustInventory::OnCreated() { playerId = VaelCrew::LocalPlayerId(); }

double VaelDustInventory::Kilograms() const {
    const VaelWorld* world = WorldOf(*this);
    return world ? world->inventories.Kilograms(playerId) : 0;
}

double VaelDustInventory::CapacityKg() const {
    const VaelWorld* world = WorldOf(*this);
    return world ? world->inventories.Capacity(playerId) : 1;
}

bool VaelDustInventory::IsFull() const {
    const VaelWorld* world = WorldOf(*this);
    return world && world->inventories.Full(playerId);
}

bool VaelDustInventory::HasContainer() const { return CapacityKg() > 0; }

float VaelDustInventory::HeldFill() const {
    double capacity = CapacityKg();
    return capacity > 0 ? float(std::min(1.0, Kilograms() / capacity)) : 0;
}

ToolPtr VaelDustInventory::HeldTool() const {
    const VaelWorld* world = WorldOf(*this);
    return world ? world->inventories.HeldTool(playerId) : nullptr;
}

Decimal VaelDustInventory::Money() const {
    const VaelWorld* world = WorldOf(*this);
    return world ? world->money.Balance() : Decimal(0);
}

Decimal VaelDustInventory::PendingDepositKg() const {
    const VaelWorld* world = WorldOf(*this);
    return world ? world->deposits.PendingDepositKilograms(PlayerId(playerId)) : Decimal(0);
}

std::string VaelDustInventory::ContainerName() const {
    ToolPtr tool = HeldTool();
    if (!tool || tool->buildTool) return std::string(VaelLoc::T("Dust container"));
    return VaelLoc::F("{0} container", VaelLoc::T(tool->displayName));
}

std::string VaelDustInventory::EmptyMessage() const {
    if (!HasContainer())
        return std::string(VaelLoc::T("Hold a cleaning tool: its container carries the dust."));
    // In languages other than English, the message gets only the tool's name, because some translations of it
    // already say "container".
    ToolPtr tool = HeldTool();
    std::string what =
        VaelLoc::IsEnglish() || !tool ? ContainerName() : std::string(VaelLoc::T(tool->displayName));
    return VaelLoc::F("Your {0} is empty.", VaelLoc::Lower(what));
}

std::string VaelDustInventory::FullMessage() const {
    if (!HasContainer())
        return std::string(VaelLoc::T("Hold a cleaning tool to collect dust into its container."));
    return VaelLoc::F("{0} full - deposit its dust or pack it into a capsule ({1}).", ContainerName(),
                      VaelInput::Capsule.InWords());
}
