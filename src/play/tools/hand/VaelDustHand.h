#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Parallel.h"
#include "play/player/prompts/Prompts.h"

class VaelDustInventory;

/// The bare hand with which the player scoops the dust out of their container into a station's tray: as long
/// as they hold the key, a glove goes to and fro, and each round delivers. On the player's object.
class VaelDustHand final : public Component {
    COMPONENT(VaelDustHand);

public:
    static VaelDustHand& Of(const VaelWalker& player);

    /// Called from the `Offer` of a station whose tray the player looks at. `seconds` is how long a round
    /// takes without upgrades; `deposit` takes what it can and returns the kilograms.
    void Scoop(Prompts& prompts, const SceneObject& station, float seconds, FunctionRef<double()> deposit);

    bool HasStationTarget() const; ///< in this frame: no other mark is shown then
    bool IsScooping() const { return scooping; }

    void LateUpdate();

private:
    void OnDisabled() override;
    void Deliver(Prompts& prompts, FunctionRef<double()> deposit);
    void MakeGlove(SceneObject& eyes);
    void PoseGlove(float round) const;

    Ref<const SceneObject> station; ///< of the round that runs
    Ref<SceneObject> glove;
    Ref<SceneObject> fingers[4];
    float seconds = 0, round = 0; ///< since its beginning; the share of it that is done
    uint64_t offered = 0;         ///< the last frame with a tray before the player
    double deliveredUntil = 0;    ///< unscaled time
    bool scooping = false;
};
