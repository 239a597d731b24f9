#pragma once
#include "play/capsules/hands/CapsuleReceiver.h"

class VaelDepositIntake;
class VaelWorld;

/// Takes players' dust at a station, from their containers and in capsules, and sells it at the press of a
/// button. The world keeps the dust and the money (`WorldDeposits`, `WorldTrays`). On the object that holds
/// the kiosk.
class VaelDustStation final : public CapsuleReceiver {
    COMPONENT(VaelDustStation, CapsuleReceiver);

public:
    static constexpr float DepositSeconds = 0.65f; ///< seconds until a container is emptied, without upgrades

    VaelDustStation() { reach = 3.5f; }

    Ref<VaelWorld> world;
    int station = 0; ///< index in `world.stations.All()`
    Ref<VaelDepositIntake> intake;

    void Offer(Prompts& prompts) override;
    std::string Wants(const VaelDroppedCanister& capsule) const override;
    Answer Take(VaelWalker& player, const VaelDroppedCanister& capsule) override;
};
