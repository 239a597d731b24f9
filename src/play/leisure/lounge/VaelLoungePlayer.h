#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"

class VaelWalker;

/// The player in a lounge: sits them down on a spot, looks at its table, and gives the spot back when they
/// get up. On the player's object.
class VaelLoungePlayer final : public Component {
    COMPONENT(VaelLoungePlayer);

public:
    /// None while the player isn't at any.
    VaelLoungeSpot* Spot() const { return spot; }
    void Take(VaelLoungeSpot& wanted);
    void Leave();

    /// The player has sat down at a table, or stands there; whoever shows the game opens it.
    Event<VaelLoungeSpot&> AtTable;

    void Update();
    void LateUpdate();

private:
    void OnCreated() override;
    void OnDisabled() override;
    void GiveBack();
    /// Without its colliders, the chair doesn't come between the player and the camera behind them.
    void SetSolid(const VaelLoungeSpot& where, bool on) const;

    Ref<VaelWalker> walker;
    Ref<VaelLoungeSpot> spot;
    VaelLoungeSpot::Eyes from{}; ///< where the player looked from before they came to the table
    double since = 0;            ///< unscaled time
};
