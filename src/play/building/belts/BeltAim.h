#pragma once
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/conveyors/VaelConveyorMesh.h"
#include "rules/conveyors/VaelConveyorPath.h"
#include "world/conveyors/WorldBelts.h"

#include <optional>
#include <span>
#include <string>

/// One end of a belt that is being laid. Points are relative to the moon's middle.
struct BeltAnchor {
    Vec3 position{0}, direction{0}; ///< the way that things travel
    bool port = false;              ///< of a machine, station or belt; otherwise a free place
    bool output = false;            ///< a belt starts at that port
    bool fixed = false;             ///< its direction holds; otherwise it follows the belt's
    bool lane = false;              ///< beside a belt
    StructureId structure;
    BeltId belt;
    bool station = false;
    std::string label; ///< of the port, translated

    /// The deck below it, whose directions belts keep to; without a step there is no deck.
    float deckStep = 0; ///< degrees
    Vec3 deckForward{0};
};

/// Turns where a player looks into the end of a belt: a port, a lane beside another belt, a place on the grid
/// of a deck, or one over the ground. Once they have chosen the first end, the other one makes a belt run
/// straight, take a quarter turn or come back beside itself. It holds on to what it has found, so that a
/// trembling hand changes nothing. Knows nothing of the scene.
class BeltAim {
public:
    using Port = WorldBelts::Port;

    BeltAim(const VaelConveyorKit& kit, VaelConveyorMesh::GroundProbe ground);

    // What the player has set
    std::optional<BeltAnchor> first;
    bool reversed = false;   ///< the first one is the belt's end
    float height = 0;        ///< metres of a free start above the ground
    float rise = 0;          ///< metres added to the height that the other end would have
    float yaw = 0;           ///< degrees by which the player has turned it
    bool laneTurned = false; ///< a start beside a belt runs against it

    struct Deck {
        Vec3 centre{0};
        Quat rotation;
        float step = 90; ///< degrees between the directions in which belts run on it
    };
    /// A belt that is already there, near by.
    struct Lane {
        BeltId belt;
        const VaelConveyorPath* course;
    };
    struct Look {
        Vec3 eye{0}, way{0};
        std::optional<Vec3> point; ///< that the player's eyes meet
        StructureId structure;     ///< to which it belongs
        BeltId belt;
        std::optional<Deck> deck; ///< below it
        std::span<const Port> ports;
        std::span<const Lane> lanes;
    };
    /// None when the player looks at nothing that could be an end.
    std::optional<BeltAnchor> Find(const Look& look);

    /// Whether a belt from or to the first end could use this port.
    bool Compatible(const Port& port) const;

    enum class Shape { Any, Straight, QuarterTurn, UTurn, DeckGrid };
    // Of what was found last
    Shape FoundShape() const { return shape; }
    bool OnLane() const { return held && held->lane; }

private:
    struct Bend {
        Vec3 offset, away; ///< from the first end to the other, and the way on from there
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
    std::optional<BeltAnchor> held; ///< what was found last, when it was a port or a lane
    Shape shape = Shape::Any;
};
