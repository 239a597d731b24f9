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

/// Gives every vehicle that is out of its garage an object: one that drives if this machine runs it, else one
/// that goes where its holder says. On the world's object.
class VaelFleet final : public Component {
    COMPONENT(VaelFleet);

public:
    /// The object that stands for a vehicle now; none while it is in its garage.
    Ride* Find(StorageId id) const;
    VaelPrototypeVehicle* Own(StorageId id) const; ///< none unless this machine runs it

    /// What the player at this machine drives, as their crewmates are told.
    struct Driven {
        StorageId vehicle;
        VehicleState state;
    };
    std::optional<Driven> Driving() const;
    /// Takes a crewmate's report on what they drive.
    void Receive(const Driven& told, double sent, std::string_view driver);

    /// Shows a vehicle that the world doesn't know, until `Remove`. It moves to where `Receive` says.
    void Lend(StorageId id, int row, const MoonPlace& there);
    void Remove(StorageId id);

    void Update();

protected:
    void OnStart() override;

private:
    void HearChange(StorageId id) { changed.insert(id); }
    void Take(const VehicleHandover& given);
    void Notice(std::string_view text);
    void Show(StorageId id);
    void Make(StorageId id);
    void Equip(VaelPrototypeVehicle& vehicle) const;

    Ref<VaelWorld> world;
    std::map<StorageId, Ref<Ride>> rides;
    std::set<StorageId> changed;
    std::optional<VehicleHandover> taken; ///< the player gets in as soon as it is there
};
