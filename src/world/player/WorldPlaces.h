#pragma once
#include "Game.h"
#include "rules/places/MoonPlace.h"
#include "rules/records/VaelPlayerRecordSnapshot.h"
#include "world/Topic.h"

#include <deque>
#include <map>
#include <optional>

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
    /// None when the player was never here, or can't stand there any more.
    std::optional<PlayerPlace> TryGetPlayerPlace(PlayerId player) const;

    /// Whether a player was, or could have been, within so many metres of a point in the last minutes. The
    /// host asks before doing for a guest what one must stand there for. Where nothing was heard of the guest
    /// for a moment, as when their line broke, they may have moved on.
    bool WasNear(PlayerId player, Vec3 point, float metres) const;
    /// Whether a player may do something at a point, for any machine: only a host doubts, and only guests.
    bool MayReach(PlayerId player, Vec3 point, float metres) const;
    /// The player is seen there, many times a second. `NotePlayerPlace` keeps besides where they will come
    /// back.
    void Remember(PlayerId player, Vec3 place);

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
    struct Seen {
        Vec3 place;
        double from, until; ///< unscaled time
    };
    struct Signing;
    void TakeNewHireContract();

    VaelWorld& world;
    std::map<PlayerId, VaelPlayerRecordSnapshot> records;
    std::map<PlayerId, std::deque<Seen>> lately;
    mutable std::map<PlayerId, Vec3> saved; ///< where they stood in the last save
};
