#pragma once
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/conveyors/VaelConveyorPath.h"

#include "engine/graphics/MeshData.h"

#include <functional>
#include <optional>

/// Makes the mesh of a belt: the kit's outlines swept along its course, the kit's pieces placed on it, and
/// supports that reach down to the ground.
class VaelConveyorMesh {
public:
    static constexpr float EndInset = 0.3f; ///< metres from an end to the support there, if any

    /// What stands at the belt's ends. A cap takes the place of a coupler, so it needs both flags.
    struct Ends {
        bool startCoupler = true, endCoupler = true;
        bool startSupport = true, endSupport = true;
        bool startCap = false, endCap = false;
    };
    /// How far the ground, or whatever stands on it, is from a point in the direction `down`. Empty if
    /// nothing is found, or if no support may stand there.
    using GroundProbe = std::function<std::optional<float>(Vec3 point, Vec3 down)>;
    /// The solid box of one support, relative to the mesh's origin.
    struct SupportBox {
        Vec3 centre, size;
        Quat rotation;
    };
    struct Wishes {
        Ends ends;
        GroundProbe ground;  ///< if it is empty, there are no supports
        bool details = true; ///< couplers, caps and lamps
        bool tread = false;  ///< still slats, for belts that don't run; needs `details`; unused
        bool levels = false; ///< adds coarser levels of detail
        Vec3 origin;         ///< where the mesh will stand
    };
    struct Result {
        MeshData mesh;
        std::vector<std::shared_ptr<Material>> materials; ///< one for each part of the mesh
        std::vector<SupportBox> supports;
    };

    static Result Build(const VaelConveyorPath& course, const VaelConveyorKit& kit, const Wishes& wishes);

    /// The solid body of a belt: boxes along its course, and one round each support. In metres.
    struct Solid {
        static constexpr float Width = 0.94f, Height = 0.22f,
                               Below = 0.09f; ///< from the course down to the box's middle
        /// In bends, the greatest length of a box, and the greatest turn of the belt within it, in degrees.
        static constexpr float PieceLength = 1.5f, PieceTurn = 20;
        static constexpr float SupportWidth = 0.82f;
    };

    static float TreadStart(const VaelConveyorKit& kit) { return kit.treadPitch / 2 + kit.treadEndGap; }
    /// How many parts the joints cut a belt into, how many of these lie between two supports, and how many
    /// gaps there are between supports.
    struct Parts {
        int joints, perSpan, spans;
    };
    static Parts Joints(const VaelConveyorKit& kit, float length);
    static std::vector<float> SupportDistances(const VaelConveyorKit& kit, float length);
    static int Supports(const VaelConveyorKit& kit, float length) { return Joints(kit, length).spans + 1; }
    static float SupportDepth(const VaelConveyorKit& kit); ///< a support's size along the belt
    /// The distances at which cross-sections stand, so that the straight pieces between them follow the
    /// course.
    static std::vector<float> Rings(const VaelConveyorPath& course);
    /// Cuts an outline into triangles. It must run counter-clockwise.
    static std::vector<int> EarClip(const std::vector<Vec2>& outline);
};
