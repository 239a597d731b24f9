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

/// A part of a mesh with one material, at its place within a still thing.
struct StillPiece {
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> material;
    int part = 0;
    float from = 0, to = 1e9f; ///< metres: shown from the first distance up to the second
    DrawOptions options;
    ShaderValues values; ///< replace those of the material
    int layer = 0;
    Mat4 place{1};
    bool mirrored = false; ///< whether `place` mirrors it
};

/// What one kind of still thing looks like. It is made once and shared by all things of this kind.
struct StillLook {
    std::vector<StillPiece> pieces;

    void Add(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, const Mat4& place = Mat4(1),
             float from = 0, float to = 1e9f);

    /// Returns what a model's mesh renderers show now, placed relative to the model.
    static std::shared_ptr<const StillLook> Of(const SceneObject& model);
};

/// Draws thousands of things that stand still: belts, walls, capsules that lie about. They are places in
/// lists, not objects: one costs a microsecond to add and some 100 bytes for each piece, and a whole base
/// takes about a millisecond per frame. For colliders, and for things that players can use, `NearbyThings`
/// makes objects near players and other moving bodies.
///
///     auto wall = StillLook::Of(model);
///     still.Add(structure.id, wall, position, rotation);
///     still.Remove(structure.id);
class StillThings final : public Component {
    COMPONENT(StillThings);

public:
    /// The side of a cell, in metres. In cells nearer to the eye than this, each thing gets its own level of
    /// detail.
    static constexpr float CellSize = 64;

    /// Adds a thing. Several may share an id, such as a belt and its supports.
    void Add(uint64_t id, const std::shared_ptr<const StillLook>& look, DVec3 position, Quat rotation,
             Vec3 scale = Vec3(1), Colour tint = {}, uint8_t roomSides = 0);
    /// Removes everything that was added under this id, if there is anything.
    void Remove(uint64_t id);
    bool Has(uint64_t id) const { return first.contains(id); }
    void Clear();

private:
    friend class FrameGatherer;

    /// All things of one look in one cell. Mirrored ones are a group of their own.
    struct Group {
        std::shared_ptr<const StillLook> look;
        bool mirrored;
        // Relative to the cell's origin. The records of a thing's pieces follow each other.
        std::vector<DrawRecord> records;
        // The things of this group, as places in `StillThings::things`, in the order of their records.
        std::vector<uint32_t> things;
    };
    struct Cell {
        DVec3 origin;
        Bounds box;        // relative to the origin; like `largest`, it only grows until the cell is empty
        float largest = 0; // half the longest side of its largest piece, in metres
        std::vector<Group> groups;
    };
    struct Thing {
        uint32_t cell, place; // `place`: its index in `Group::things`
        const StillLook* look;
        bool mirrored;
        uint32_t next; // the next thing with the same id, or `None`
    };
    static constexpr uint32_t None = ~0u;
    static Group* Find(Cell& cell, const StillLook& look, bool mirrored);
    void Drop(const Thing& thing);

    std::deque<Cell> cells; // a deque, so that cells stay where they are when it grows
    std::unordered_map<uint64_t, uint32_t> cellAt;
    std::vector<Thing> things;
    std::vector<uint32_t> unused; // places in `things`
    // By id: the thing that was added last. Its `next` leads to the others.
    std::unordered_map<uint64_t, uint32_t> first;
};

} // namespace engine
