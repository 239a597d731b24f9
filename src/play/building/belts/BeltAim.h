#pragma once
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/conveyors/VaelConveyorMesh.h"
#include "rules/conveyors/VaelConveyorPath.h"
#include "world/conveyors/WorldBelts.h"

#include <optional>
#include <span>
#include <string>

/// One end of a belt that is being laid. Points are relative to the moon's centre.
struct BeltAnchor {
    Vec3 position{0}, direction{0}; ///< capsules travel in this direction
    bool port = false;              ///< whether it is at a port of a machine, station or belt
    bool output = false;            ///< a belt can start at that port; otherwise one can end there
    /// For an end without a port: whether `direction` is final. If not, it will point straight along the
    /// belt.
    bool fixed = false;
    bool lane = false; ///< whether it lies beside another belt
    StructureId structure;
    BeltId belt;
    bool station = false;
    std::string label; ///< the port's name, translated

    /// On a deck, belts prefer directions that are a multiple of `deckStep` away from `deckForward`.
    float deckStep = 0; ///< degrees; 0 without a deck
    Vec3 deckForward{0};
};

/// Finds where the player aims to put an end of a new belt: at a port, in the lane beside another belt, on a
/// deck's grid, or above the ground. Once the player has set the first end, the second one may snap to a
/// place where the belt runs straight, takes a quarter turn or comes back beside itself. A port, lane or
/// shape that was found is kept until the player looks clearly away from it, so that a trembling hand doesn't
/// lose it. Doesn't use the scene.
class BeltAim {
public:
    using Port = WorldBelts::Port;

    BeltAim(const VaelConveyorKit& kit, VaelConveyorMesh::GroundProbe ground);

    // What the player has set
    std::optional<BeltAnchor> first;
    bool reversed = false;   ///< `first` is where the belt ends, not where it starts
    float height = 0;        ///< metres from the ground or floor up to a start without a port
    float rise = 0;          ///< metres by which the player has raised the second end
    float yaw = 0;           ///< degrees by which the player has turned the end being set
    bool laneTurned = false; ///< a start beside another belt runs in the opposite direction

    struct Deck {
        Vec3 centre{0};
        Quat rotation;
        float step = 90; ///< degrees between the directions that belts prefer on it
    };
    /// An existing belt near the point that the player looks at.
    struct Lane {
        BeltId belt;
        const VaelConveyorPath* course;
    };
    struct Look {
        Vec3 eye{0}, way{0};
        std::optional<Vec3> point; ///< where the line of sight meets something
        StructureId structure;     ///< the structure at that point
        BeltId belt;
        std::optional<Deck> deck; ///< that structure's, if it is a deck
        std::span<const Port> ports;
        std::span<const Lane> lanes;
    };
    /// Returns the end that a belt would have where the player aims; none if it can't have one there.
    std::optional<BeltAnchor> Find(const Look& look);

    /// Whether the belt can use this port. Until the first end is set, it can use every free one.
    bool Compatible(const Port& port) const;

    enum class Shape { Any, Straight, QuarterTurn, UTurn, DeckGrid };
    // About the end that `Find` returned last
    Shape FoundShape() const { return shape; }
    bool OnLane() const { return held && held->lane; }

private:
    struct Bend {
        /// `offset` leads from the first end to the second, `away` out of the belt at the second.
        Vec3 offset, away;
        Shape shape;
    };
    const Port* FindPort(const Look& look) const;
    std::optional<BeltAnchor> Start(const Look& look);
    std::optional<BeltAnchor> FarEnd(const Look& look, Shape before);
    Bend Shaped(Vec3 offset, Vec3 outward, Vec3 up, bool onDeck, Shape before) const;
    Vec3 Raised(Vec3 end, Vec3 outward, Vec3 seen) const;
    Vec3 Sloped(Vec3 end, Vec3 away) const;
    bool Beside(BeltAnchor& end, const Look& look, float vertical) const;

    const VaelConveyorKit& kit;
    VaelConveyorMesh::GroundProbe ground;
    std::optional<BeltAnchor> held; ///< the end found last, if it was at a port or beside a belt
    Shape shape = Shape::Any;
};
