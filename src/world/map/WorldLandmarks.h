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

/// What the crew has found or raised on its moon: stations, flags, survey sites. Nothing is ever lowered
/// again. `landmark` is an index of `VaelLandmarks::All`. Owned by the world; main thread only.
///
/// Older worlds may have built where a landmark came later. Until that is removed the landmark isn't there:
/// nobody sees or raises it, and it keeps no ground free. All machines know the same buildings, so they
/// agree.
class WorldLandmarks : public Topic {
public:
    explicit WorldLandmarks(VaelWorld& world) : world(world) {}

    /// Where it stands, from the world's centre: on the bare ground, near its latitude and longitude.
    Vec3 Place(int landmark) const;
    Vec3 Direction(int landmark) const { return Normalize(Place(landmark)); }
    bool IsThere(int landmark) const { return !covered.contains(landmark); }
    bool IsRaised(int landmark) const { return IsRaised(VaelLandmarks::All()[size_t(landmark)].id); }
    int RaisedCount(VaelLandmarkKind kind) const;
    static int Count(VaelLandmarkKind kind);
    static int Reward(VaelLandmarkKind kind); ///< dollars

    /// Untangles a flag or surveys a site, and pays for it. No says why not, in the player's language.
    Answer TryRaise(PlayerId player, int landmark);

    /// Whether a flag is raised, or a station found: their ids are in the same set.
    bool IsRaised(std::string_view id) const { return raised.contains(id); }
    /// Raises a flag without asking where the player is, and without pay.
    void Raise(std::string_view id, PlayerId player = {});
    /// A flag was raised here or at a crewmate's; without a player when only the host's list told it.
    Event<std::string_view, PlayerId> Raised;
    /// The host has refused what was raised here: a crewmate's building stood there first.
    Event<std::string_view> Lowered;
    /// A landmark has appeared, or is covered now.
    Event<int> ThereChanged;

    /// Why a structure of some kind can't stand there: a flag or site is too close. Yes when it can.
    Answer InTheWay(int kind, const PlacedPiece& piece) const;
    /// Why a belt can't lie there. Yes when it can.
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
    /// Whether a landmark's ground meets that of a structure, or a belt.
    bool Meets(int landmark, const Patch& patch) const;
    bool Meets(int landmark, const VaelConveyorPath& course) const;
    bool Covered(int landmark) const;
    void LookAgain(Vec3 place, float metres);

    VaelWorld& world;
    std::set<std::string, std::less<>> raised;
    std::map<std::string, uint32_t, std::less<>>
        foreseen;             ///< a guest's own, with the action that tells the host
    std::vector<Vec3> places; ///< once the ground is known
    std::set<int> covered;    ///< what was built over before it came
};
