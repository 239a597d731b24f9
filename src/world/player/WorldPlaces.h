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

/// Where each player stood when they were last here, so that they come back there, and the contract they
/// signed. Owned by the world; main thread only.
class WorldPlaces : public Topic {
public:
    /// Metres within which a player builds and removes, with room for what the host hears late.
    static constexpr float HandsReach = 60;

    explicit WorldPlaces(VaelWorld& world) : world(world) {}

    struct PlayerPlace {
        MoonPlace place;
        float pitch = 0; ///< degrees that the player looks up or down
        int view = 0;    ///< of the player's camera
    };
    /// Notes where a player is; as often as you like.
    void NotePlayerPlace(PlayerId player, const MoonPlace& place, float pitch, int view);
    /// Whether a player or vehicle may be this far above or below the ground.
    bool NearGround(Vec3 position) const;
    /// None when the player was never here, or can't stand there any more.
    std::optional<PlayerPlace> TryGetPlayerPlace(PlayerId player) const;

    /// Whether a player may do something at a point. Any machine may ask, but only a host doubts, and only
    /// guests. They must have been within `metres` of it in the last minutes, or could have got there by now,
    /// as when their line broke: then that is where they were.
    bool MayReach(PlayerId player, Vec3 point, float metres);
    /// A crewmate says that they are there, many times a second. It counts if they could have got there.
    /// Where they will come back is kept by `NotePlayerPlace`.
    void Remember(PlayerId player, Vec3 place);
    /// A crewmate may arrive there at once, by a journey that they have paid for.
    void Expect(PlayerId player, Vec3 place);
    /// They say that they haven't gone: what has become known of them since then doesn't count. False when
    /// nothing older is known.
    bool StayedBehind(PlayerId player, double since);
    /// For a guest: whether the host has seen a crewmate about there. Their own word isn't enough.
    bool WasSeen(PlayerId player, Vec3 point, float metres) const;

    /// All that is kept of a player; made when missing.
    VaelPlayerRecordSnapshot& PlayerRecord(PlayerId player);
    const std::map<PlayerId, VaelPlayerRecordSnapshot>& All() const { return records; }

    /// Whether a player has answered the employment contract of this world, one way or the other.
    bool HasSignedContract(PlayerId player) const;
    /// Keeps the answer in place of an earlier one. A date that can't be, or a save that failed, keeps
    /// nothing: the player is asked again.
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
    /// Where a player was in the last minutes. It grows no faster than anybody gets about, whatever they say,
    /// and in whatever order their words arrive.
    struct Known {
        std::vector<Seen> places;
        CrewPace pace; ///< in metres
    };
    Seen* Believe(PlayerId player, Vec3 point, float metres);
    void Add(PlayerId player, Vec3 place);
    struct Signing;
    void TakeNewHireContract();

    VaelWorld& world;
    std::map<PlayerId, VaelPlayerRecordSnapshot> records;
    std::map<PlayerId, Known> known; ///< of crewmates
    /// The cells in which the host has seen each crewmate in this shift, and of which it tells the guests.
    std::map<PlayerId, std::set<uint64_t>> been;
    mutable std::map<PlayerId, Vec3> saved; ///< where they stood in the last save
};
