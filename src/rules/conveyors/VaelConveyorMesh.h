#pragma once
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/conveyors/VaelConveyorPath.h"

#include "engine/graphics/MeshData.h"

#include <functional>
#include <optional>

/// Makes the mesh of a belt: the kit's outlines swept along its course, its pieces bent into place, and
/// supports that reach down to the ground. Main thread, or a worker that has the kit for itself.
class VaelConveyorMesh {
public:
    static constexpr float EndInset = 0.3f; ///< metres from an end to the nearest support

    /// What stands at the belt's ends: nothing without a coupler; with one, a cap may take its place.
    struct Ends {
        bool startCoupler = true, endCoupler = true;
        bool startSupport = true, endSupport = true;
        bool startCap = false, endCap = false;
    };
    /// How far the ground, or whatever stands on it, lies below a point in a direction; nothing where none is
    /// found.
    using GroundProbe = std::function<std::optional<float>(Vec3 point, Vec3 down)>;
    /// The solid box of one support, from the mesh's origin.
    struct SupportBox {
        Vec3 centre, size;
        Quat rotation;
    };
    struct Wishes {
        Ends ends;
        GroundProbe ground;  ///< none: no supports
        bool details = true; ///< couplers, caps and lamps
        bool tread = false;  ///< still slats, for belts that don't run
        bool levels = false; ///< of detail
        Vec3 origin;         ///< where the mesh will stand
    };
    struct Result {
        MeshData mesh;
        std::vector<std::shared_ptr<Material>> materials; ///< one for each part of the mesh
        std::vector<SupportBox> supports;
    };

    static Result Build(const VaelConveyorPath& course, const VaelConveyorKit& kit, const Wishes& wishes);

    /// The solid body of a belt: a box round each straight piece of its course, and one for each leg. Metres.
    struct Solid {
        static constexpr float Width = 0.94f, Height = 0.22f,
                               Below = 0.09f;                      ///< its middle lies under the course
        static constexpr float PieceLength = 1.5f, PieceTurn = 20; ///< at most, in bends; degrees
        static constexpr float SupportWidth = 0.82f;
    };

    static float TreadStart(const VaelConveyorKit& kit) { return kit.treadPitch / 2 + kit.treadEndGap; }
    /// Into how many equal parts joints cut a belt, and how many of them lie between two supports.
    struct Parts {
        int joints, perSpan, spans;
    };
    static Parts Joints(const VaelConveyorKit& kit, float length);
    static std::vector<float> SupportDistances(const VaelConveyorKit& kit, float length);
    static int Supports(const VaelConveyorKit& kit, float length) { return Joints(kit, length).spans + 1; }
    static float SupportDepth(const VaelConveyorKit& kit); ///< along the belt
    /// Where cross-sections stand, so that the straight pieces between them follow the course.
    static std::vector<float> Rings(const VaelConveyorPath& course);
    /// An outline cut into triangles; for one that runs counter-clockwise.
    static std::vector<int> EarClip(const std::vector<Vec2>& outline);
};
