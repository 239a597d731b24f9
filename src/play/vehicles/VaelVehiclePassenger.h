#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/StorageId.h"
#include "services/text/Answer.h"

class Ride;
class VaelAuthoredVehicleView;
class VaelWalker;

/// The player at this machine as a passenger: keeps them on their seat while the vehicle drives, changes
/// hands or gets another view, and lets them out. Seats aren't reserved: one is taken while somebody sits on
/// it. On the player's object.
class VaelVehiclePassenger final : public Component {
    COMPONENT(VaelVehiclePassenger);

public:
    /// Takes the free seat nearest to the player.
    static Answer Board(VaelWalker& player, Ride& ride);

    int Seat() const { return seat; } ///< 0: none
    StorageId Vehicle() const { return vehicle; }
    void GetOut();
    DVec3 ExitSpot() const; ///< of the player's middle when they get out, beside their seat

    /// Where a seat is on a vehicle, which is also where its passenger is shown.
    struct Place {
        DVec3 position;
        Quat rotation;
    };
    static Place PlaceOf(const VaelAuthoredVehicleView& view, int seat);

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    static int FreeSeat(const VaelAuthoredVehicleView& view, DVec3 near, int but);
    void Sit(Ride& on, int where);
    bool FindRide();
    void GiveWay();
    void Clear();

    Ref<VaelWalker> walker;
    Ref<SceneObject> place; ///< on which the player sits
    Ref<Ride> ride;
    StorageId vehicle;
    int seat = 0, row = 0;
    double missingSince = -1; ///< unscaled time; −1 while the vehicle is there
};
