#pragma once
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "world/conveyors/WorldBelts.h"

#include <array>
#include <memory>
#include <vector>

/// Draws previews of planned belts, and glowing marks where belts could join. Each is drawn for one frame:
/// call these functions again in the next.
class BeltMarks {
public:
    explicit BeltMarks(const WorldBelts& laid);

    /// Previews a belt, with arrows that move along it. Two can be shown at once, with the numbers 0 and 1.
    void Belt(int number, const VaelConveyorPath& course, const VaelConveyorMesh::Ends& ends, bool fits);
    /// Marks a place where a belt can start or end, and its direction there.
    void Port(Vec3 position, Vec3 direction, bool chosen);
    /// Draws a line from a free end straight down to what is below it.
    void Plumb(Vec3 from);
    /// Draws the arrows, rings and lines of this frame. Call it last.
    void Draw();

private:
    struct Shown {
        std::vector<float> key; ///< the belt's shape and ends that `mesh` was made for
        std::shared_ptr<Mesh> mesh;
        DVec3 origin{0};
    };
    struct Marks {
        std::shared_ptr<Mesh> mesh;
        std::vector<Mat4> places;
        std::vector<Colour> colours;
        Bounds bounds;
    };
    void Add(Marks& marks, Vec3 position, Quat rotation, Vec3 scale, const Colour& colour);

    const WorldBelts& laid;
    std::shared_ptr<const VaelConveyorKit> kit;
    std::array<Shown, 2> belts;
    Marks arrows, rings, poles;
    DVec3 origin{0}; ///< in the world; all marks of this frame are relative to it
    std::shared_ptr<Material> fitting, blocked, depth, light;
};
