#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"
#include "rules/map/VaelLandmarks.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

class VaelConveyorPath;
class VaelWorld;
struct PlacedPiece;
struct VaelLooseDustSnapshot;

/// What the crew has found or raised on its moon, for good: stations, flags and survey sites. `landmark` is
/// an index of `VaelLandmarks::All`. Owned by the world; main thread only.
///
/// In saves from older versions, a structure or belt may be on ground that a landmark now keeps free. Until
/// it is removed, a landmark that isn't raised yet isn't there: nobody sees or raises it, and it keeps no
/// ground free. All computers of a crew have the same structures and belts, so they agree on this.
class WorldLandmarks : public Topic {
public:
    explicit WorldLandmarks(VaelWorld& world) : world(world) {}

    /// Where a landmark stands, from the world's centre: on the bare ground, near its latitude and longitude.
    Vec3 Place(int landmark) const;
    Vec3 Direction(int landmark) const { return Normalize(Place(landmark)); }
    bool IsThere(int landmark) const { return !covered.contains(landmark); }
    bool IsRaised(int landmark) const { return IsRaised(VaelLandmarks::All()[size_t(landmark)].id); }
    int RaisedCount(VaelLandmarkKind kind) const;
    static int Count(VaelLandmarkKind kind);
    static int Reward(VaelLandmarkKind kind); ///< dollars

    /// Untangles a flag or surveys a site, and pays the reward. A refusal says why, in the player's language.
    Answer TryRaise(PlayerId player, int landmark);

    /// Whether a flag is raised, a site surveyed or a station found: all their ids are in the same set.
    bool IsRaised(std::string_view id) const { return raised.contains(id); }
    /// Notes a landmark as raised, or a station as found, without checking where the player is, and without
    /// pay.
    void Raise(std::string_view id, PlayerId player = {});
    /// A landmark was raised by this player or a crewmate, or a station was found. The player is empty for
    /// stations, and if only the host's list says that a landmark is raised.
    Event<std::string_view, PlayerId> Raised;
    /// The host has refused a landmark that this guest had raised, so it no longer counts as raised.
    Event<std::string_view> Lowered;
    /// `IsThere` has changed for this landmark.
    Event<int> ThereChanged;

    /// Whether a structure keeps off all ground that landmarks keep free. A refusal says that a flag or site
    /// is too close.
    Answer InTheWay(int kind, const PlacedPiece& piece) const;
    /// The same for a belt.
    Answer InTheWay(const VaelConveyorPath& course) const;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void SetUp() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Landmarks;
    struct Deed;

    Answer Do(PlayerId player, const std::string& id);
    void ClearFoot(std::string_view id);
    void Follow(const std::vector<std::string>& told);
    struct Patch;
    /// Whether the ground that a landmark keeps free meets the ground under a structure, or a belt.
    bool Meets(int landmark, const Patch& patch) const;
    bool Meets(int landmark, const VaelConveyorPath& course) const;
    bool Covered(int landmark) const;
    void LookAgain(Vec3 place, float metres);

    VaelWorld& world;
    std::set<std::string, std::less<>> raised;
    /// Landmarks that this guest has raised, each with the number of that action, until the host has counted
    /// it.
    std::map<std::string, uint32_t, std::less<>> foreseen;
    std::vector<Vec3> places; ///< empty until the ground is known
    std::set<int> covered;    ///< unraised landmarks to which something is built too close
};
