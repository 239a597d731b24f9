#pragma once
#include "play/capsules/hands/CapsuleReceiver.h"

class VaelDepositIntake;
class VaelWorld;

/// Takes dust from players at a station, by the hand and by the capsule, and sells it at the press of a
/// button. The world keeps the dust and the money (`WorldDeposits`, `WorldTrays`). On the object that holds
/// the kiosk.
class VaelDustStation final : public CapsuleReceiver {
    COMPONENT(VaelDustStation, CapsuleReceiver);

public:
    static constexpr float DepositSeconds = 0.65f; ///< of holding the key until a container is empty

    VaelDustStation() { reach = 3.5f; }

    Ref<VaelWorld> world;
    int station = 0; ///< its place among the world's stations
    Ref<VaelDepositIntake> intake;

    void Offer(Prompts& prompts) override;
    std::string Wants(const VaelDroppedCanister& capsule) const override;
    Answer Take(VaelWalker& player, const VaelDroppedCanister& capsule) override;
};
