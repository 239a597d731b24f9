#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Parallel.h"
#include "play/player/prompts/Prompts.h"

class VaelDustInventory;

/// The hand with which the player scoops dust out of their container into a station's tray: while they hold
/// the key, a glove goes to and fro, and each round delivers some dust. On the player's object.
class VaelDustHand final : public Component {
    COMPONENT(VaelDustHand);

public:
    static VaelDustHand& Of(const VaelWalker& player);

    /// Called from the `Offer` of a station whose tray the player looks at. `seconds` is how long a round
    /// takes without upgrades; `deposit` takes what it can and returns the kilograms.
    void Scoop(Prompts& prompts, const SceneObject& station, float seconds, FunctionRef<double()> deposit);

    /// Whether a tray offers in this frame to take the player's dust. Then the tool's outline is hidden, and
    /// the aim ring is amber.
    bool HasStationTarget() const;
    bool IsScooping() const { return scooping; }

    void LateUpdate();

private:
    void OnDisabled() override;
    void Deliver(Prompts& prompts, FunctionRef<double()> deposit);
    void MakeGlove(SceneObject& eyes);
    void PoseGlove(float round) const;

    Ref<const SceneObject> station; ///< the tray of the current round
    Ref<SceneObject> glove;
    Ref<SceneObject> fingers[4];
    float seconds = 0, round = 0; ///< seconds since the round began; how much of it is done, 0 to 1
    uint64_t offered = 0;         ///< the last frame in which a tray offered to take the player's dust
    double deliveredUntil = 0;    ///< unscaled time until which "Deposited" is shown if no dust is left
    bool scooping = false;
};
