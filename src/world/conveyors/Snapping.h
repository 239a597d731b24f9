#pragma once
#include "rules/building/BuiltBase.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "world/conveyors/WorldBelts.h"

#include <optional>
#include <string>
#include <vector>

/// Finds how the machine in a player's hand can join belts near the point that the player aims at. Either one
/// of its ports meets a belt's free end, which may move up or down a little to fit, or the machine cuts into
/// the middle of a belt.
class Snapping {
public:
    explicit Snapping(VaelWorld& world);

    struct Wish {
        int kind = 0;
        Vec3 aim{0};
        int choice = 0;           ///< the way of joining that the player chose; 0: the first; wraps round
        PlayerId player;          ///< only this player's belts may be cut; none: anybody's
        std::optional<Vec3> held; ///< the joint that the preview has now
    };
    struct Snap {
        StructurePlan machine;
        int choices = 0; ///< between how many ways of joining the player can switch
        Vec3 joint{0};
        bool raised = false; ///< when cutting in: the machine stays up at the belt's height
        BeltId belt;         ///< the belt that changes, if any
        /// They replace the belt: one piece with a moved or turned end, or two if the machine cuts it.
        std::vector<BeltPlan> pieces;
    };
    /// Returns none if the machine joins nothing there.
    std::optional<Snap> Find(const Wish& wish) const;

    /// Whether the machine may touch a belt, because it cuts the belt or meets it at a port.
    bool Touches(const Snap& snap, BeltId belt) const;
    /// Whether the belt can change as the machine needs.
    Answer Check(const Snap& snap) const;
    /// Builds the machine, and changes the belt if necessary.
    Answer Build(PlayerId player, const Snap& snap, Vec3 here, StructureId* made = nullptr);

private:
    using Definition = VaelDepotBuildDefinition;
    using Port = Definition::BeltPort;
    /// A belt's start or end that joins nothing yet.
    struct FreeEnd {
        BeltId belt;
        bool end; ///< true for the belt's end, false for its start
        Vec3 point, direction, flow, up;
    };
    /// Where a machine stands when one of its ports lies on a given point.
    struct Stand {
        Vec3 position;
        Quat rotation;
        StructureId support;
        float gap; ///< metres by which it floats above what carries it; negative: sunk in
    };
    /// A way through a machine, from an input to an output.
    struct Through {
        const Port *in, *out;
    };
    std::optional<FreeEnd> Free(const VaelConveyorSnapshot& belt, bool end) const;
    static void PutPort(const Definition& machine, const Port& port, Vec3 point, Vec3 flow, Vec3 up,
                        Stand& stand);
    Stand Standing(const Definition& machine, const Port& port, Vec3 point, Vec3 flow) const;
    const BuiltPiece* DeckBelow(Vec3 base, Vec3 up, float& gap) const;
    bool FillGap(const Definition& machine, const Port& port, const FreeEnd& belt, Stand& stand) const;
    int Met(const Definition& machine, const Stand& stand) const;
    void MeetBeside(const Definition& machine, const Port& port, const FreeEnd& belt, Stand& stand) const;
    float Clearance(const Definition& machine, const Stand& stand) const;
    Snap Join(const Definition& machine, const Port& port, const FreeEnd& belt) const;
    static std::vector<Through> WaysThrough(const Definition& machine);
    BeltId BeltAt(const Wish& wish, float& at) const;
    std::optional<Snap> CutIn(const Definition& machine, const Wish& wish) const;
    void CutBelt(const Definition& machine, const Through& way, Snap& snap) const;

    VaelWorld& world;
    const WorldBelts& belts;
};
