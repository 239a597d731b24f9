#pragma once
#include "engine/graphics/gl/GlGeometry.h"
#include "engine/graphics/gl/GlMaterials.h"
#include "engine/graphics/gl/GlRing.h"
#include "engine/graphics/gl/LampClusters.h"

namespace engine {

/// Draws what the gatherer found: sorted so that whole groups of things go to the GPU in one call.
class GlScene {
public:
    GlScene(GlGeometry& geometry, GlMaterials& materials, GlRing& ring)
        : geometry(geometry), materials(materials), ring(ring) {}

    /// Sorts the things of one camera into what each view draws, and uploads their records. With software
    /// rendering, it also chooses from `lamps` those that reach each thing.
    void Prepare(const FrameGatherer& gathered, LampClusters* lamps = nullptr);

    /// Draws the things in the camera's view whose draw queue is in this range; `toQueue` is excluded.
    void Draw(int fromQueue, int toQueue) { Draw(lists[0], Shows::Picture, fromQueue, toQueue); }
    /// Draws the depth of what a light sees. `view` is the index of its volume in the gatherer.
    void DrawDepth(int view);
    /// Draws the ground in a volume from above, for the ground's map. `FrameGatherer::groundMap` must have
    /// been set.
    void DrawIntoMap(const FrameGatherer::Volume& part) {
        Draw(lists.back(), Shows::Map, 0, AllQueues, &part);
    }
    /// Draws how far solid things have moved across the camera's picture.
    void DrawMoves() { Draw(moves, Shows::Moves); }
    /// Draws the depth of large things before everything else. With software rendering, this saves hidden
    /// pixels, which are costly.
    void DrawWalls();

    bool readsDepth = false; ///< whether a gathered see-through thing reads the depth behind it
    static constexpr int AllQueues = 1 << 20;
    int draws = 0, instances = 0, triangles = 0; ///< counted since the frame began
    bool simple = false;                         ///< software rendering
    /// With software rendering, in the game's own picture: whether the eye is in a room without sunlight.
    bool eyeInRoom = false;
    bool groundInNearestShadows = true; ///< whether ground is drawn into the sun's nearest shadow map
    bool groundFromMap = false;         ///< whether the ground's look comes from its map
    /// Does everything but the draw calls: while the window is minimised, and for measuring the main thread's
    /// own work.
    bool skipDrawCalls = false;

private:
    struct Sorted {
        uint64_t key;
        uint32_t item, views;
    };
    struct Item {                 // a gathered item as OpenGL needs it
        MeshData::Part triangles; ///< its range among all indices in its `arena`
        /// For choosing the level of detail in shadow maps; null if there is only one level.
        const Mesh* mesh;
        float size;
        uint32_t firstIndex;
        uint32_t batch, values, firstVertex, firstRecord, count, before, views;
        uint16_t arena, lampSet, part;
        uint8_t shadowLevel; ///< the finest level of detail in shadow maps
        bool mirrored, bothFaces;
        bool inRoom; ///< with software rendering: whether only the lamps of a room light it
    };
    struct Command { // as `glMultiDrawElementsIndirect` reads it
        uint32_t count, instances, firstIndex;
        int32_t firstVertex;
        uint32_t firstInstance;
    };
    struct Run { // commands that one call draws
        uint32_t batch, first, count, values;
        uint16_t arena, lampSet;
        bool mirrored, bothFaces;
        uint32_t indices = 0;
    };
    enum class Shows { Picture, Depth, Moves, Map, Walls };
    /// What one view draws.
    struct List {
        std::vector<Command> commands;
        std::vector<Run> runs;
        std::vector<uint32_t> records; ///< the index of each instance's record
        std::vector<Bounds> boxes;     ///< round what each run draws, for the ground's map
        int triangles = 0;
        float texel = 0; ///< the binary logarithm of a shadow map's texel in metres
        /// Where `commands` and `records` are on the GPU. Empty until the list is first drawn.
        GlRing::Slice commandsAt, recordsAt;
    };
    void FindMaterials(const FrameGatherer& gathered, LampClusters* lamps);
    void FindMeshes(const FrameGatherer& gathered);
    uint64_t KeyOf(const GatheredItem& from, const Item& item, size_t place) const;
    void Sort();
    void Fill(List& list, int view, Shows shows, std::span<const GatheredItem> gathered) const;
    bool HidesOthers(const Item& item, const GatheredItem& from, const GlMaterials::Batch& batch) const;
    static MeshData::Part ShadowOf(const Item& item, float texel);
    static bool HasCore(const Item& item);
    void Upload(const FrameGatherer& gathered);
    void Draw(List& list, Shows shows, int fromQueue = 0, int toQueue = AllQueues,
              const FrameGatherer::Volume* part = nullptr);
    void SetState(const Shader::State& state, Shader::Use use, const Run& run, Shows shows);

    GlGeometry& geometry;
    GlMaterials& materials;
    GlRing& ring;
    std::vector<Item> items, sorted; // as they were gathered, and in the order in which they are drawn
    std::vector<Sorted> order;
    std::vector<List> lists; // one for each view
    List walls;
    List moves;
    std::vector<GlRing::Slice> lampSets;
    GlRing::Slice values;
};

/// Sets how results are mixed with the picture. `premultiplied` says whether the shader has already
/// multiplied colours by their alpha, as surfaces do.
void SetBlend(Blend blend, bool premultiplied);

} // namespace engine
