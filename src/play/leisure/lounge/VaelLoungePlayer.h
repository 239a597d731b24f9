#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"

class VaelWalker;

/// The player in a lounge: sits him down on a spot, looks at its table, and gives the spot back when he gets
/// up. On his object.
class VaelLoungePlayer final : public Component {
    COMPONENT(VaelLoungePlayer);

public:
    /// None while he is nowhere.
    VaelLoungeSpot* Spot() const { return spot; }
    void Take(VaelLoungeSpot& wanted);
    void Leave();

    /// He has sat down at a table, or stands there; whoever shows the game opens it.
    Event<VaelLoungeSpot&> AtTable;

    void Update();
    void LateUpdate();

private:
    void OnCreated() override;
    void OnDisabled() override;
    void GiveBack();
    /// The chair is no wall between him and the camera behind him.
    void SetSolid(const VaelLoungeSpot& where, bool on) const;

    Ref<VaelWalker> walker;
    Ref<VaelLoungeSpot> spot;
    VaelLoungeSpot::Eyes from{}; ///< where he looked from before he came to the table
    double since = 0;            ///< unscaled time
};
