#pragma once
#include "Game.h"
#include "rules/building/BuiltBase.h"
#include "rules/records/Ids.h"
#include "rules/robots/GroundPlane.h"

#include <span>
#include <vector>

class VaelWorld;

/// What stands in a robot's area. It is known from the world's records and from how the ground is computed,
/// since things are solid only near players. Metres on the flat map of the area.
class RobotSite {
public:
    /// The height and radius of the robot's body: `Taken` is exact for no wider ones.
    RobotSite(const VaelWorld& world, float height, float radius)
        : world(world), height(height), widest(radius) {}
    /// What stands round the origin of this plane. `reach`: metres from there to the farthest corner.
    void Cover(const GroundPlane& plane, float reach);

    /// Looks again at what was built. Boulders stay where they are.
    void Gather();
    /// Whether what was built at a place may concern it.
    bool Reaches(Vec3 place) const;

    /// Whether a body of this radius can't be there. What is higher than a step counts, and what hangs low.
    bool Taken(Vec2 at, float radius) const;
    /// Whether something stands on the ground there, so that a robot can't clean it.
    bool Covered(Vec2 at) const;
    /// The ground under a point as it carries the robot: the bedrock, or a deck that is hardly higher.
    Vec3 Ground(Vec3 point) const;
    /// A floor so low that the robot drives over its edge.
    bool IsLowDeck(StructureId id) const;

    /// A robot has met something there that no record tells of.
    void Avoid(Vec2 at, float radius, double until);

private:
    /// A box with round corners; a disc has no size but its radius.
    struct Thing {
        Vec2 at{0}, along{0, 1}, half{0};
        float radius = 0; ///< beyond the box
        float cover = 0;  ///< the same, as far as the ground can't be cleaned
        float Distance(Vec2 point) const;
    };
    struct Met {
        Vec2 at;
        float radius;
        double until;
    };
    float Above(Vec3 point) const;
    void FindBoulders();
    void Add(const BuiltPiece& piece);
    void AddBelts();
    void AddSights();
    void Sort();
    std::span<const uint16_t> Near(Vec2 at) const;

    const VaelWorld& world;
    GroundPlane plane;
    float reach = 0, height, widest;
    std::vector<Thing> things; ///< first the boulders
    size_t boulders = 0;
    std::vector<BuiltPiece> decks;
    std::vector<Met> met;
    // Which things are near each square of the map
    int squares = 0; ///< along each side
    std::vector<uint32_t> begins;
    std::vector<uint16_t> sorted;
};
