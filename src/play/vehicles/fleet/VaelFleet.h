#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/VehicleHandover.h"
#include "rules/vehicles/VehicleState.h"

#include <map>
#include <optional>
#include <set>

class Ride;
struct MoonPlace;
class VaelPrototypeVehicle;
class VaelWorld;

/// Makes an object for every vehicle that is out of its garage: a `VaelPrototypeVehicle` if this computer
/// runs it, otherwise a `VaelRemoteVehicle`, which moves as the world or its driver's computer says. On the
/// world's object.
class VaelFleet final : public Component {
    COMPONENT(VaelFleet);

public:
    /// The object that stands for a vehicle now; none while it is in its garage, or before its object is
    /// made.
    Ride* Find(StorageId id) const;
    VaelPrototypeVehicle* Own(StorageId id) const; ///< none unless this computer runs it

    /// A vehicle that a player drives, as their computer reports it to crewmates.
    struct Driven {
        StorageId vehicle;
        VehicleState state;
    };
    /// The vehicle that this computer's player drives; none while they don't drive.
    std::optional<Driven> Driving() const;
    /// Applies a crewmate's report on the vehicle that they drive. `sent` is in seconds on their clock.
    void Receive(const Driven& told, double sent, std::string_view driver);

    /// Shows a vehicle that the world has no record of, until `Remove`. It moves as `Receive` says.
    void Lend(StorageId id, int row, const MoonPlace& there);
    void Remove(StorageId id);

    /// Sets down the capsules that a player has on vehicles, beside these, as far as there is room. For the
    /// host, when the player leaves.
    void SetDownCargoOf(const PlayerId& player);

    void Update();

protected:
    void OnStart() override;

private:
    void HearChange(StorageId id) { changed.insert(id); }
    void Take(const VehicleHandover& given);
    void Notice(std::string_view text);
    void SetDownCargo(const std::string& scene);
    void Show(StorageId id);
    void Make(StorageId id);
    void DropFrom(StorageId id) const;
    void Equip(VaelPrototypeVehicle& vehicle) const;

    Ref<VaelWorld> world;
    std::map<StorageId, Ref<Ride>> rides;
    std::set<StorageId> changed;
    std::optional<VehicleHandover> taken; ///< the player gets into it as soon as its object is there
};
