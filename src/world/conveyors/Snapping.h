#pragma once
#include "rules/building/BuiltBase.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "world/conveyors/WorldBelts.h"

#include <optional>
#include <string>
#include <vector>

/// How the machine in a player's hand joins the belts that lie there: one of its ports meets a belt's free
/// end, which follows it up or down a little, or it cuts into the middle of a belt. Looks at the world as it
/// stands.
class Snapping {
public:
    explicit Snapping(VaelWorld& world);

    struct Wish {
        int kind = 0;
        Vec3 aim{0};
        int choice = 0;           ///< how often the player asked for the next way to join
        PlayerId player;          ///< whose belts it may cut
        std::optional<Vec3> held; ///< the joint that the player has now
    };
    struct Snap {
        StructurePlan machine;
        int choices = 0; ///< ways to join there
        Vec3 joint{0};
        bool raised = false;          ///< it stays up on the belt
        BeltId belt;                  ///< the one that changes
        std::vector<BeltPlan> pieces; ///< in its place: one that ends elsewhere, or two
    };
    /// None when it joins nothing there.
    std::optional<Snap> Find(const Wish& wish) const;

    /// Whether a belt may lie within the machine: one that it cuts, or that meets it at one of its ports.
    bool Touches(const Snap& snap, BeltId belt) const;
    /// Whether the belt can change as the machine needs.
    Answer Check(const Snap& snap) const;
    /// Builds the machine and changes the belt.
    Answer Build(PlayerId player, const Snap& snap, Vec3 here, StructureId* made = nullptr);

private:
    using Definition = VaelDepotBuildDefinition;
    using Port = Definition::BeltPort;
    /// A belt's end that joins nothing yet.
    struct FreeEnd {
        BeltId belt;
        bool end; ///< else its start
        Vec3 point, direction, flow, up;
    };
    /// A machine that stands with a port on a point.
    struct Stand {
        Vec3 position;
        Quat rotation;
        StructureId support;
        float gap; ///< metres by which it floats above what carries it
    };
    /// A way through a machine.
    struct Through {
        const Port *in, *out;
    };
    std::optional<FreeEnd> Free(const VaelConveyorSnapshot& belt, bool end) const;
    static void PutPort(const Definition& machine, const Port& port, Vec3 point, Vec3 flow, Vec3 up,
                        Stand& stand);
    Stand Standing(const Definition& machine, const Port& port, Vec3 point, Vec3 flow) const;
    const BuiltPiece* DeckBelow(Vec3 base, Vec3 up, float& gap) const;
    float Clearance(const Definition& machine, const Stand& stand) const;
    Snap Join(const Definition& machine, const Port& port, const FreeEnd& belt) const;
    static std::vector<Through> WaysThrough(const Definition& machine);
    BeltId BeltAt(const Wish& wish, float& at) const;
    std::optional<Snap> CutIn(const Definition& machine, const Wish& wish) const;
    void CutBelt(const Definition& machine, const Through& way, Snap& snap) const;

    VaelWorld& world;
    const WorldBelts& belts;
};
