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

/// Who has which vehicle out of its garage, and how it goes from hand to hand. Part of `WorldVehicles`, whose
/// records it keeps true. Points are relative to the world's centre.
///
/// Exactly one machine runs a vehicle that is out, that of its holder. In a crew the host says who that is,
/// from what all of them report; where two run the same one, the other ends theirs.
class VehicleHolders {
public:
    VehicleHolders(VaelWorld& world, std::map<StorageId, VaelOwnedVehicle>& owned)
        : world(world), owned(owned) {}

    bool Runs(StorageId vehicle) const { return running.contains(vehicle); } ///< this machine
    /// Whether the vehicle's holder is in the game.
    bool Held(const VaelOwnedVehicle& vehicle) const;
    /// Whether the player at this machine drives it now; whoever runs vehicles answers.
    std::function<bool(StorageId)> isDriven;
    /// Notes where a vehicle is that this machine runs; as often as you like.
    void NotePose(StorageId vehicle, Vec3 position, Quat rotation, bool lights = false);
    /// Puts a vehicle where it stood last, as noted beside the save.
    void RestorePose(StorageId vehicle, Vec3 position, Quat rotation);

    // Out of the garage and back, by the player at this machine
    Answer MayBringOut(StorageId vehicle) const;
    /// Puts a vehicle out there; this machine runs it from now on.
    void BringOut(StorageId vehicle, Vec3 position, Quat rotation);
    Answer RecallToGarage(StorageId vehicle);
    /// Sends away what nobody present runs, so that it doesn't block a hall.
    bool StoreFree(StorageId vehicle);

    // From hand to hand
    /// The player at this machine wants to drive it: they get it at once, or whoever has it is asked.
    Answer AskFor(StorageId vehicle);
    Event<const VehicleHandover&> Taken; ///< the player has got it
    /// What the player at this machine is told without having asked.
    Event<std::string_view> Notice;

    // For `WorldVehicles`
    void Listen();
    void Step();
    void Clear();
    void Forget(StorageId vehicle); ///< it is gone
    /// Corrects what the host says of a vehicle that runs here: this machine knows best where it is, but not
    /// whose turn it is. False for one that doesn't run here.
    bool Correct(VaelOwnedVehicle& told);
    /// For the host: a guest says what is in the hopper of a vehicle that they run. It counts as far as they
    /// can have swept it since the last word. Less counts for nothing: what leaves a hopper is told as a
    /// deed.
    void NoteHopper(PlayerId player, StorageId vehicle, double kilograms);
    /// For the host: a guest has unloaded a vehicle and handed it on since. They are paid for what neither
    /// its new holder nor the host knows of. False if they still run it.
    bool PayHandedOn(PlayerId player, StorageId vehicle, double kilograms, double left);

private:
    struct SentHome;
    struct Report;
    struct Ask;
    struct Give;
    static constexpr double Never = -1;
    struct Run {
        double overruled = Never; ///< since when the host has named another holder; unscaled time
        PlayerId named;           ///< that one
        Vec3 counted;             ///< where the odometer stood last
    };

    void NoteChange(StorageId vehicle);
    void Start(StorageId vehicle);
    bool MayTake(PlayerId player, const VaelOwnedVehicle& vehicle) const;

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
    std::map<StorageId, VaelOwnedVehicle>& owned; ///< those of `WorldVehicles`
    std::map<StorageId, Run> running;             ///< by this machine
    struct Question {
        Machine whom;
        double at; ///< unscaled time
    };
    std::map<StorageId, Question> asked; ///< for vehicles of others
    /// The host's: what each crewmate runs, as they said last.
    std::map<PlayerId, std::map<StorageId, VehicleHandover>> reported;
    std::map<StorageId, double> unheard;   ///< since when its holder doesn't report it
    std::map<PlayerId, CrewPace> sweeping; ///< the host's: kilograms into whatever a guest drives
    /// The host's: what crewmates ran when their line broke, and the kilograms in it that were heard of. They
    /// sweep on until they hear that it is another's.
    std::map<std::pair<PlayerId, StorageId>, double> cutOff;
};
