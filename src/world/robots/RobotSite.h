#pragma once
#include "Game.h"
#include "rules/building/BuiltBase.h"
#include "rules/records/Ids.h"
#include "rules/robots/GroundPlane.h"

#include <span>
#include <vector>

class VaelWorld;

/// The obstacles in a robot's area. They come from the world's records and the computed ground, because
/// structures and boulders mostly have no colliders where no player is near. Points of type `Vec2` are in
/// metres on the flat map of the area.
class RobotSite {
public:
    /// `height` is that of the robot. `Taken` is exact only for bodies up to `radius`. The robot can drive on
    /// all floors level with the one under its `dock`, however high they are.
    RobotSite(const VaelWorld& world, float height, float radius, StructureId dock = {})
        : world(world), height(height), widest(radius), dock(dock) {}
    /// Finds the obstacles within `reach` metres of the origin of `plane`.
    void Cover(const GroundPlane& plane, float reach);

    /// Finds the obstacles again after something was built or removed. Boulders are kept.
    void Gather();
    /// Whether something built at this place may lie in the area.
    bool Reaches(Vec3 place) const;

    /// Whether a body of this radius would hit an obstacle there. Obstacles less firm than `firm` are
    /// ignored, so that a robot which is shut in on its dock's floor finds a way out. Railings on that floor
    /// have firmness 0. Other building parts on it and other concrete floors have 1, machines on it 2 unless
    /// they are robot docks.
    bool Taken(Vec2 at, float radius, int firm = 0) const;
    static constexpr int Firm = 3; ///< firmness of all other obstacles
    /// Whether something covers the ground there, so that a robot can't clean it.
    bool Covered(Vec2 at) const;
    /// The point below `point` on which the robot stands: the ground or a floor.
    Vec3 Ground(Vec3 point) const;
    /// Whether this structure doesn't stop the robot when they touch: a floor that it can drive onto, or
    /// something that could shut it in on its dock's floor.
    bool Yields(StructureId id) const;
    bool OnFloor() const { return dockFloor > 0; } ///< whether its dock stands on a floor in the area

    /// Adds an obstacle that the robot has met but that no record contains. It counts until this game time.
    void Avoid(Vec2 at, float radius, double until);

private:
    /// A box with rounded corners. For a disc, `half` is 0.
    struct Thing {
        Vec2 at{0}, along{0, 1}, half{0};
        float radius = 0; ///< metres by which the obstacle reaches beyond the box
        float cover = 0;  ///< the same for the ground that can't be cleaned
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
    /// Metres from the moon's centre to the floor under the dock; 0 if there is none in the area.
    float dockFloor = 0;
    std::vector<Thing> things; ///< boulders come first
    size_t boulders = 0;
    std::vector<BuiltPiece> decks;
    std::vector<StructureId> yielding;
    std::vector<Met> met;
    // The obstacles near each square of the map
    int squares = 0;              ///< along each side
    std::vector<uint32_t> begins; ///< where each square's part of `sorted` begins
    std::vector<uint16_t> sorted; ///< indices of `things`, square by square
};
