#pragma once
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "world/conveyors/WorldBelts.h"

#include <array>
#include <memory>
#include <vector>

/// Shows planned belts, and where they could join, as light. Everything is drawn for one frame only, and must
/// be asked for again in the next.
class BeltMarks {
public:
    explicit BeltMarks(const WorldBelts& laid);

    /// A belt that would be built, with arrows that run its way. Each of the two has a number, 0 or 1.
    void Belt(int number, const VaelConveyorPath& course, const VaelConveyorMesh::Ends& ends, bool fits);
    /// A place where a belt can start or end; it runs in `direction` there.
    void Port(Vec3 position, Vec3 direction, bool chosen);
    /// A line from a free end straight down to what is below it.
    void Plumb(Vec3 from);
    /// Draws what was marked in this frame. Called after all others.
    void Draw();

private:
    struct Shown {
        std::vector<float> key; ///< what it was made for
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
    DVec3 origin{0}; ///< of all marks of this frame
    std::shared_ptr<Material> fitting, blocked, depth, light;
};
