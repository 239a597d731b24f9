#pragma once
#include "engine/graphics/DrawOptions.h"
#include "engine/graphics/DrawRecord.h"
#include "engine/graphics/ShaderValues.h"
#include "engine/maths/Bounds.h"
#include "engine/maths/Colour.h"
#include "engine/scene/SceneObject.h"

#include <deque>
#include <memory>
#include <unordered_map>

namespace engine {

class Material;
class Mesh;

/// A part of a mesh in one material, at its place within a still thing.
struct StillPiece {
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> material;
    int part = 0;
    float from = 0, to = 1e9f; ///< metres: shown from the first distance up to the second
    DrawOptions options;
    ShaderValues values; ///< in place of the material's
    int layer = 0;
    Mat4 place{1};
    bool mirrored = false; ///< by its place
};

/// What one kind of still thing looks like. Made once, worn by all of its kind.
struct StillLook {
    std::vector<StillPiece> pieces;

    void Add(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, const Mat4& place = Mat4(1),
             float from = 0, float to = 1e9f);

    /// All that the mesh renderers of a model show now, seen from the model's object.
    static std::shared_ptr<const StillLook> Of(const SceneObject& model);
};

/// Draws thousands of things that stand still: belts, walls, capsules that lie about. They are places in
/// lists, not objects: one costs a microsecond to add and some 100 bytes for each piece, and a whole base
/// about a millisecond a frame. What moves or is played with leaves the list and becomes an object, near the
/// player only; see `NearbyThings`, which also makes things solid.
///
///     auto wall = StillLook::Of(model);
///     still.Add(structure.id, wall, position, rotation);
///     still.Remove(structure.id);
class StillThings final : public Component {
    COMPONENT(StillThings);

public:
    static constexpr float CellSize = 64; ///< metres; nearer cells choose levels of detail for each thing

    /// Shows one more thing. The same id may have several, as a belt has its profile and its feet.
    void Add(uint64_t id, const std::shared_ptr<const StillLook>& look, DVec3 position, Quat rotation,
             Vec3 scale = Vec3(1), Colour tint = {}, uint8_t roomSides = 0);
    /// Takes away all that was added under the id; nothing when there is none.
    void Remove(uint64_t id);
    bool Has(uint64_t id) const { return first.contains(id); }
    void Clear();

private:
    friend class FrameGatherer;

    /// All things of one look in one cell.
    struct Group {
        std::shared_ptr<const StillLook> look;
        bool mirrored;
        std::vector<DrawRecord> records; // relative to the cell's origin; those of a thing's pieces together
        std::vector<uint32_t> things;
    };
    struct Cell {
        DVec3 origin;
        Bounds box;        // relative to the origin; it only grows until the cell is empty
        float largest = 0; // half the longest side of a thing
        std::vector<Group> groups;
    };
    struct Thing {
        uint32_t cell, place; // in its group
        const StillLook* look;
        bool mirrored;
        uint32_t next; // of the same id
    };
    static constexpr uint32_t None = ~0u;
    static Group* Find(Cell& cell, const StillLook& look, bool mirrored);
    void Drop(const Thing& thing);

    std::deque<Cell> cells; // stay where they are: their lists are long
    std::unordered_map<uint64_t, uint32_t> cellAt;
    std::vector<Thing> things;
    std::vector<uint32_t> unused; // places in `things`
    std::unordered_map<uint64_t, uint32_t> first;
};

} // namespace engine
