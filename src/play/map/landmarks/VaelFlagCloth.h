#pragma once
#include "Game.h"
#include "engine/graphics/Mesh.h"
#include "engine/maths/Vector.h"

#include <memory>
#include <vector>

/// The cloth of a flag: a thick sheet with a rounded hem that hangs from its pole, waves, and winds itself
/// round the pole when it is tangled. In its mesh, the pole's foot is the origin, and a free cloth extends
/// along +x. The picture is the right way round when seen from −z.
class VaelFlagCloth {
public:
    // Metres: the cloth's height, how high its upper edge is above the pole's foot, and how far from the
    // pole's axis the cloth begins
    static constexpr double Height = 0.95, Top = 2.335, PoleEdge = 0.033;

    /// What moves the cloth. Members without a comment are factors.
    struct Motion {
        float big = 0, small = 0, flutter = 0; ///< phases of its waves, in radians
        float amplitude = 1, curl = 1, droop = 1;
        /// For a tangled cloth: how far it turns about the pole, and the phase of its folds. In radians.
        float spin = 0, fold = 0;
        float swell = 1;
    };

    /// A fine cloth has four times as many cells, for players near it.
    VaelFlagCloth(float width, bool fine);

    const std::shared_ptr<Mesh>& GetMesh() const { return mesh; }
    bool Fine() const { return fine; }
    /// Gives the mesh its shape; `tangle` is 0 for a free cloth, 1 for one that is wound up.
    void Shape(float tangle, const Motion& motion);

private:
    /// A point of the sheet: x along the cloth, y out of its plane, z up.
    using Point = DVec3;
    struct PathPoint {
        double x, y, heading;
    };

    double Wave(double u, double t, const Motion& motion) const;
    double Wind(double tangle, const Motion& motion);
    void WindPoint(Point& point, double wrapped, double outer, double tangle, const Motion& motion) const;
    void Thicken();
    size_t At(int column, int row) const { return size_t(row * (columns + 1) + column); }

    const double width;
    const bool fine;
    const int columns, rows;
    std::vector<Point> middle;   ///< the sheet without its thickness
    std::vector<PathPoint> path; ///< of the cloth round the pole, seen from above
    std::shared_ptr<Mesh> mesh;
};
