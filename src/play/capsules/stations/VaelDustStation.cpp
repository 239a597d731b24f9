#include "play/capsules/stations/VaelDustStation.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ModelMarks.h"
#include "engine/resources/Resources.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/capsules/stations/VaelDepositIntake.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/hand/VaelDustHand.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldTrays.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"

void VaelDustStation::Offer(Prompts& prompts) {
    if (!world) return;
    PlayerId player(prompts.Player().UpgradePlayer());
    if (intake) prompts.StayBelow(intake->ScreenFoot());
    double age = world->trays.RunAge(station);
    // A player without dust can sell from anywhere on the kiosk, without looking for the button.
    bool sells = (age >= 0 || world->trays.CanSell(station)) && world->inventories.Kilograms(player) <= 0;
    bool atButton = intake && prompts.Target() && intake->IsButton(DVec3(prompts.Target()->point));
    if (atButton || (intake && sells)) {
        if (age >= 0)
            prompts.Held(VaelInput::Interact, VaelLoc::T("Selling dust..."),
                         float(std::min(age / WorldTrays::SaleSeconds, 1.0)));
        else if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Sell dust"), world->trays.CanSell(station)))
            world->trays.Press(station);
        return;
    }
    if (!intake) // nothing else shows where the dust goes
        DrawOver(Object(), Resources::Load<Material>("Vael/InteractionHighlight"),
                 prompts.Player().viewCamera);
    VaelDustHand::Of(prompts.Player()).Scoop(prompts, Object(), DepositSeconds, [&] {
        double taken = world->deposits.DepositAtStation(player, station);
        if (taken <= 0) prompts.Notice(world->deposits.FullText(station));
        return taken;
    });
}

std::string VaelDustStation::Wants(const VaelDroppedCanister& capsule) const {
    if (capsule.cargo == VaelCargo::Dust) return std::string(VaelLoc::T("Deposit dust"));
    return VaelLoc::F("Deliver {0} ({1:0.#}x dust)",
                      VaelLoc::Lower(VaelDustCanisterInteraction::CargoName(capsule.cargo)),
                      WorldDeposits::CargoValue(*world, capsule.cargo));
}

Answer VaelDustStation::Take(VaelWalker& player, const VaelDroppedCanister& capsule) {
    return world->deposits.DeliverCarriedCapsule(player.UpgradePlayer(), capsule.id, station);
}
