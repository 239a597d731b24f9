#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/VehicleHandover.h"
#include "services/crew/Machine.h"
#include "services/text/Answer.h"
#include "world/crew/CrewPace.h"

#include <cstdint>
#include <functional>
#include <map>
#include <string_view>

class VaelWorld;
struct VaelOwnedVehicle;
namespace engine {
class SceneObject;
}

/// Which player has which vehicle out of its garage, and how vehicles change hands. Part of `WorldVehicles`,
/// whose records it keeps up to date. Points are relative to the world's centre.
///
/// A vehicle that is out is simulated ("run") only by its holder's computer; without a holder it stays
/// parked. In a crew, the host decides who the holder is, from what all computers report. If two of them run
/// the same vehicle, the one that isn't the holder's stops.
class VehicleHolders {
public:
    VehicleHolders(VaelWorld& world, std::map<StorageId, VaelOwnedVehicle>& owned)
        : world(world), owned(owned) {}

    bool Runs(StorageId vehicle) const { return running.contains(vehicle); } ///< on this computer
    /// Whether the vehicle's holder is in the game.
    bool Held(const VaelOwnedVehicle& vehicle) const;
    /// Whether this computer's player is driving it now. Set by `VaelFleet`.
    std::function<bool(StorageId)> isDriven;
    /// The object that stands for the vehicle on this computer, or null. Set by `VaelFleet`.
    std::function<const SceneObject*(StorageId)> shownAs;
    /// Notes the place of a vehicle that this computer runs. May be called in every frame.
    void NotePose(StorageId vehicle, Vec3 position, Quat rotation, bool lights = false);
    /// Corrects the place of a vehicle that is out: a file beside the save keeps its last one, and whoever
    /// quits at the wheel has driven on since their last report.
    void RestorePose(StorageId vehicle, Vec3 position, Quat rotation);

    // Out of the garage and back, by this computer's player
    Answer MayBringOut(StorageId vehicle) const;
    /// Puts a vehicle at a place; this computer runs it from now on.
    void BringOut(StorageId vehicle, Vec3 position, Quat rotation);
    Answer RecallToGarage(StorageId vehicle);
    /// Sends home a vehicle that blocks a garage, unless its holder is in the game. Returns whether it went.
    bool StoreFree(StorageId vehicle);

    // Handing vehicles over
    /// Requests a vehicle that this computer's player wants to drive: from its holder, or from the host if
    /// nobody holds it. The host itself takes a free vehicle at once.
    Answer AskFor(StorageId vehicle);
    Event<const VehicleHandover&> Taken; ///< this computer's player has got a vehicle that they requested
    /// A message that this computer's player should read.
    Event<std::string_view> Notice;

    // For `WorldVehicles`
    void Listen();
    void Step();
    void Clear();
    void Forget(StorageId vehicle); ///< call it when the vehicle is gone
    /// Corrects the host's record of a vehicle that runs here. This computer knows best where the vehicle is,
    /// but the host decides who holds it. False for a vehicle that doesn't run here.
    bool Correct(VaelOwnedVehicle& told);
    /// For guests, after the host's list. Two players may each bring a vehicle into the same hall before
    /// their computers hear of the other one. The host keeps the first; this sends the other one home.
    void GiveWay();
    /// For the host: a guest has reported what is in the hopper of their vehicle. The host's figure rises to
    /// that, but by no more than the guest can have swept by now. A lower report changes nothing: dust leaves
    /// a hopper only by actions.
    void NoteHopper(PlayerId player, StorageId vehicle, double kilograms);
    /// For the host: a guest has unloaded or sold `kilograms` from a vehicle, and `left` stayed in it. If the
    /// guest had lost the vehicle by then, pays them for what they had swept without the host's knowledge.
    /// Returns false if they still run it.
    bool PayHandedOn(PlayerId player, StorageId vehicle, double kilograms, double left);

private:
    struct SentHome;
    struct Report;
    struct Ask;
    struct Give;
    static constexpr double Never = -1;
    struct Run {
        /// Since when the host's list has contradicted that this computer runs it; unscaled time.
        double overruled = Never;
        PlayerId named;           ///< the holder according to the host
        Vec3 counted;             ///< where the odometer's next distance begins
        double broughtOut = -100; ///< when this player brought it out; unscaled time
    };

    void NoteChange(StorageId vehicle);
    void Start(StorageId vehicle);
    bool MayTake(PlayerId player, const VaelOwnedVehicle& vehicle) const;
    bool Blocked(PlayerId player, StorageId vehicle, Vec3 position) const;

    Report Running() const;
    void ReportNow();
    void Hear(PlayerId player, const Report& told);
    void Hear(PlayerId player, const VehicleHandover& row);
    void Hear(Machine from, const Give& told);
    Give Answers(PlayerId player, const Ask& told);
    VehicleHandover Pack(const VaelOwnedVehicle& vehicle) const;
    void Take(const VehicleHandover& given);
    bool SendHome(PlayerId player, const SentHome& deed);
    void FreeUnheard();
    void Pass(VaelOwnedVehicle& vehicle, PlayerId to);
    void PaySwept(PlayerId player, StorageId vehicle, double kilograms);
    double Swept(PlayerId player, double kilograms);

    VaelWorld& world;
    std::map<StorageId, VaelOwnedVehicle>& owned; ///< owned by `WorldVehicles`
    std::map<StorageId, Run> running;             ///< on this computer
    struct Question {
        Machine whom;
        double at; ///< when it was sent; unscaled time
    };
    std::map<StorageId, Question> asked; ///< vehicles that this player has requested
    /// For the host: the vehicles that each guest's computer runs, as far as the host knows.
    std::map<PlayerId, std::map<StorageId, VehicleHandover>> reported;
    /// For the host: since when a vehicle's holder hasn't reported it; unscaled time.
    std::map<StorageId, double> unheard;
    std::map<PlayerId, CrewPace> sweeping; ///< for the host: how much dust each guest can have swept
    /// For the host: vehicles that guests lost while disconnected, and the kilograms that were known to be in
    /// them. The guests may sweep on until they learn of the loss.
    std::map<std::pair<PlayerId, StorageId>, double> cutOff;
};
