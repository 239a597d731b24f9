#pragma once
#include "Game.h"
#include "rules/places/MoonPlace.h"
#include "rules/records/VaelPlayerRecordSnapshot.h"
#include "world/Topic.h"
#include "world/crew/CrewPace.h"

#include <map>
#include <optional>
#include <set>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// Where each player was last, so that they return there, and their employment contract. It also lets the
/// host check where guests can be. Owned by the world; main thread only.
class WorldPlaces : public Topic {
public:
    /// The host lets guests build, remove and pick things up within this many metres. That is farther than
    /// players can reach, because the host learns late where guests are.
    static constexpr float HandsReach = 60;

    explicit WorldPlaces(VaelWorld& world) : world(world) {}

    struct PlayerPlace {
        MoonPlace place;
        float pitch = 0; ///< degrees; positive looks down
        int view = 0;    ///< the player's camera: 0 to 2
    };
    /// Stores where a player is. May be called in every frame.
    void NotePlayerPlace(PlayerId player, const MoonPlace& place, float pitch, int view);
    /// Whether a position, relative to the world's centre, is near enough to the moon's surface for a player
    /// or vehicle.
    bool NearGround(Vec3 position) const;
    /// None if the player was never in this world, or if the stored place is too far from the ground.
    std::optional<PlayerPlace> TryGetPlayerPlace(PlayerId player) const;

    /// Whether a player may do something at a point. Only the host checks this, and only for guests;
    /// otherwise it is true. A guest must have been within `metres` of the point in the last few minutes, or
    /// be able to have reached it by now: then it is noted that they were there.
    bool MayReach(PlayerId player, Vec3 point, float metres);
    /// Notes where a crewmate's computer says that they are, if they can have got there by now. Called many
    /// times per second. Where the crewmate will return is stored by `NotePlayerPlace`.
    void Remember(PlayerId player, Vec3 place);
    /// Allows a crewmate to appear at a place at once, by a teleport that they have paid for.
    void Expect(PlayerId player, Vec3 place);
    /// A crewmate reports that they didn't teleport after all: forgets all places where they were first seen
    /// after `since`. If no older place is remembered, nothing is forgotten, and the result is false.
    bool StayedBehind(PlayerId player, double since);
    /// For a guest: whether the host has seen a crewmate near a point. The crewmate's own reports aren't
    /// enough.
    bool WasSeen(PlayerId player, Vec3 point, float metres) const;

    /// A player's last place and their contract, as the save keeps them; made when missing.
    VaelPlayerRecordSnapshot& PlayerRecord(PlayerId player);
    const std::map<PlayerId, VaelPlayerRecordSnapshot>& All() const { return records; }

    /// Whether a player has answered the employment contract of this world, one way or the other.
    bool HasSignedContract(PlayerId player) const;
    /// Stores the answer in place of an earlier one. If its date is impossible or the last save has failed,
    /// nothing is stored; a guest is then asked again when they next join.
    void RecordContract(PlayerId player, SignedContract contract);

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void SetUp() override { TakeNewHireContract(); }
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Standing;
    struct Seeing;
    struct Asking;
    struct Seen {
        Vec3 place;
        double at, since; ///< unscaled time when they were last and first there
    };
    /// Where a player was in the last few minutes. Teleports aside, this area grows no faster than players
    /// can travel, whatever their computer reports.
    struct Known {
        std::vector<Seen> places;
        CrewPace pace; ///< limits how many metres they can have travelled
    };
    Seen* Believe(PlayerId player, Vec3 point, float metres);
    void Add(PlayerId player, Vec3 place);
    struct Signing;
    void TakeNewHireContract();

    VaelWorld& world;
    std::map<PlayerId, VaelPlayerRecordSnapshot> records;
    std::map<PlayerId, Known> known; ///< of crewmates
    /// The cells in which the host has seen each crewmate since it loaded this world. Guests receive them
    /// from the host.
    std::map<PlayerId, std::set<uint64_t>> been;
    mutable std::map<PlayerId, Vec3> saved; ///< where they were when `Snapshot` or `Restore` last ran
};
