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
    /// The height and radius of the robot's body: `Taken` is exact for no wider ones. Floors level with the
    /// one under its `dock` carry it however high they lie.
    RobotSite(const VaelWorld& world, float height, float radius, StructureId dock = {})
        : world(world), height(height), widest(radius), dock(dock) {}
    /// Finds what stands round the origin of this plane. `reach`: metres from there to the farthest corner.
    void Cover(const GroundPlane& plane, float reach);

    /// Looks again at what was built. Boulders stay where they are.
    void Gather();
    /// Whether what was built at a place may concern it.
    bool Reaches(Vec3 place) const;

    /// Whether a body of this radius can't be there. What is higher than a step counts, and what hangs low.
    /// What is less `firm` doesn't count: on its dock's floor railings are 0, walls 1 and machines 2.
    bool Taken(Vec2 at, float radius, int firm = 0) const;
    static constexpr int Firm = 3; ///< all else
    /// Whether something stands on the ground there, so that a robot can't clean it.
    bool Covered(Vec2 at) const;
    /// The ground under a point as it carries the robot: the bedrock, or a deck.
    Vec3 Ground(Vec3 point) const;
    /// What never holds it up: floors whose edge it drives over, and what shuts it in on its dock's floor.
    bool Yields(StructureId id) const;
    bool OnFloor() const { return dockFloor > 0; } ///< its dock stands on one

    /// A robot has met something there that no record tells of.
    void Avoid(Vec2 at, float radius, double until);

private:
    /// A box with round corners; a disc has no size but its radius.
    struct Thing {
        Vec2 at{0}, along{0, 1}, half{0};
        float radius = 0; ///< beyond the box
        float cover = 0;  ///< the same, as far as the ground can't be cleaned
        int firm = Firm;  ///< as for `Taken`
        float Distance(Vec2 point) const;
    };
    struct Met {
        Vec2 at;
        float radius;
        double until;
    };
    float Above(Vec3 point) const;
    void FindBoulders();
    const BuiltPiece* FloorUnder(const BuiltPiece& piece) const;
    bool Level(const BuiltPiece* floor) const;
    void Add(const BuiltPiece& piece);
    void AddBelts();
    void AddSights();
    void Sort();
    std::span<const uint16_t> Near(Vec2 at) const;

    const VaelWorld& world;
    GroundPlane plane;
    float reach = 0, height, widest;
    StructureId dock;
    float dockFloor = 0;       ///< from the moon's middle to the floor under its dock; 0: none near here
    std::vector<Thing> things; ///< first the boulders
    size_t boulders = 0;
    std::vector<BuiltPiece> decks;
    std::vector<StructureId> yielding;
    std::vector<Met> met;
    // Which things are near each square of the map
    int squares = 0; ///< along each side
    std::vector<uint32_t> begins;
    std::vector<uint16_t> sorted;
};
