#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"

class VaelWalker;

/// Puts the player on a spot of a lounge, moves the camera to the table if the spot is at one, and frees the
/// spot when the player gets up. On the player's object.
class VaelLoungePlayer final : public Component {
    COMPONENT(VaelLoungePlayer);

public:
    /// The spot that the player has taken; null if they have none.
    VaelLoungeSpot* Spot() const { return spot; }
    void Take(VaelLoungeSpot& wanted);
    void Leave();

    /// Raised when the player has taken a spot at a table. The screen of that game then opens.
    Event<VaelLoungeSpot&> AtTable;

    void Update();
    void LateUpdate();

private:
    void OnCreated() override;
    void OnDisabled() override;
    void GiveBack();
    /// Switches a spot's colliders on or off. They are off while the player has the spot, so that its chair
    /// can't come between the player and the camera.
    void SetSolid(const VaelLoungeSpot& where, bool on) const;

    Ref<VaelWalker> walker;
    Ref<VaelLoungeSpot> spot;
    VaelLoungeSpot::Eyes from{}; ///< the camera's pose before it moved to the table
    double since = 0;            ///< unscaled time when the player took a spot at a table
};
