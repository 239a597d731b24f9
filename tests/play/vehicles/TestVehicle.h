#pragma once
#include "TestGame.h"
#include "engine/physics/Body.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

#include <memory>

/// A vehicle near the player of a `TestGame`. It is removed at the end of its scope.
class TestVehicle {
public:
    /// `offset` is in metres to the player's right, above the ground, and ahead of the player. The vehicle
    /// faces out into the open.
    TestVehicle(TestGame& game, int row, Vec3 offset = {0, 0.3f, -12}) : game(game) {
        MoonPlace here = game.Player().Where();
        MoonPlace place = here.MovedTo(here.Offset(offset));
        place.Turn(180); // away from the collector, which the player looks at
        SceneObject& object = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row))->Create();
        double ground = double(game.World().ground.MeshGround(place.up));
        object.SetPose(DVec3(place.up) * (ground + double(offset.y)), place.Rotation());
        vehicle = object.Add<VaelPrototypeVehicle>();
        static int made = 0; // gives each vehicle a hopper of its own
        vehicle->Initialize(game.World(), row,
                            StorageId(std::string_view("test-vehicle-" + std::to_string(made++))));
    }
    ~TestVehicle() {
        if (vehicle) vehicle->Object().DestroyNow();
    }
    VaelPrototypeVehicle* operator->() const { return vehicle.Get(); }
    VaelPrototypeVehicle& operator*() const { return *vehicle; }

    DVec3 Position() const { return vehicle->Object().ExactPosition(); }
    /// How many metres its origin is above the bare ground.
    float Height() const {
        DVec3 here = Position();
        return float(Length(here)) - game.World().ground.MeshGround(MoonPlace::UpAt(here));
    }
    float Tilt() const { return Angle(vehicle->Object().UpAxis(), MoonPlace::UpAt(Position())); }
    void Drive(float throttle, float steer, double seconds, bool boost = false, bool work = false) {
        vehicle->Steer(VehicleControls{.throttle = throttle, .steer = steer, .boost = boost, .work = work});
        game.Seconds(seconds);
    }

private:
    TestGame& game;
    Ref<VaelPrototypeVehicle> vehicle;
};
