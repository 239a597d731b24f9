#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/StorageId.h"
#include "services/text/Answer.h"

class Ride;
class VaelAuthoredVehicleView;
class VaelWalker;

/// Keeps this computer's player on a passenger's seat while the vehicle drives or changes hands, and lets
/// them out. Seats aren't reserved: a seat is taken only while somebody sits on it. On the player's object.
class VaelVehiclePassenger final : public Component {
    COMPONENT(VaelVehiclePassenger);

public:
    /// Takes the free seat nearest to the player.
    static Answer Board(VaelWalker& player, Ride& ride);

    int Seat() const { return seat; } ///< 0 if the player isn't a passenger
    StorageId Vehicle() const { return vehicle; }
    void GetOut();
    DVec3 ExitSpot() const; ///< where the middle of the player's body is after getting out

    /// The pose of a seat on a vehicle, for this computer's player and for crewmates.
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
    Ref<SceneObject> place; ///< an object at the seat, on which the player sits
    Ref<Ride> ride;
    StorageId vehicle;
    int seat = 0, row = 0;
    double missingSince = -1; ///< unscaled time; −1 while the vehicle is there
};
