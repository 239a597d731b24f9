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

    /// Sorts the things of one camera into what each view draws, and uploads their records.
    /// Where the processor draws, each thing gets the `lamps` that reach it.
    void Prepare(const FrameGatherer& gathered, LampClusters* lamps = nullptr);

    /// Draws what the camera sees whose queue lies in the range.
    void Draw(int fromQueue, int toQueue) { Draw(lists[0], Shows::Picture, fromQueue, toQueue); }
    /// Draws the depth of what a light sees, by its place among the gatherer's volumes.
    void DrawDepth(int view);
    /// Draws the ground in a volume from above, as its map needs it: the gatherer's last view.
    void DrawIntoMap(const FrameGatherer::Volume& part) {
        Draw(lists.back(), Shows::Map, 0, AllQueues, &part);
    }
    /// Draws how far solid things have moved across the camera's picture.
    void DrawMoves() { Draw(moves, Shows::Moves); }
    /// Draws the depth of large things, before all else: where the processor draws, hidden pixels are costly.
    void DrawWalls();

    bool readsDepth = false; ///< some see-through thing of this camera asks what lies behind it
    static constexpr int AllQueues = 1 << 20;
    int draws = 0, instances = 0, triangles = 0; ///< counted since the frame began
    bool simple = false;                         ///< the processor draws
    bool eyeInRoom = false;                      ///< where no sun shines
    bool groundInNearestShadows = true;          ///< in the sun's map next to the eye
    bool groundFromMap = false;                  ///< there is a map of what the ground looks like
    /// For measuring the main thread's own work: everything but the draw calls.
    bool skipDrawCalls = false;

private:
    struct Sorted {
        uint64_t key;
        uint32_t item, views;
    };
    struct Item {                 // a gathered one as OpenGL needs it
        MeshData::Part triangles; ///< among all indices of the arena
        const Mesh* mesh;         ///< from which shadow maps take their level; none where there is but one
        float size;
        uint32_t firstIndex;
        uint32_t batch, values, firstVertex, firstRecord, count, before, views;
        uint16_t arena, lampSet, part;
        uint8_t shadowLevel; ///< the finest
        bool mirrored, bothFaces;
        bool inRoom; ///< where the processor draws: only lamps of a room light it
    };
    struct Command { // as OpenGL needs it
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
        std::vector<uint32_t> records; ///< of each instance
        std::vector<Bounds> boxes;     ///< round what each run draws, for the ground's map
        int triangles = 0;
        float texel = 0;                     ///< of a shadow map, as a binary logarithm
        GlRing::Slice commandsAt, recordsAt; ///< from when something of it is first drawn
    };
    void FindMaterials(const FrameGatherer& gathered, LampClusters* lamps);
    void FindMeshes(const FrameGatherer& gathered);
    uint64_t KeyOf(const GatheredItem& from, const Item& item, size_t place) const;
    void Sort();
    void Fill(List& list, int view, Shows shows, std::span<const GatheredItem> gathered) const;
    bool HidesOthers(const Item& item, const GlMaterials::Batch& batch) const;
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
    std::vector<List> lists; // of the views
    List walls;
    List moves;
    std::vector<GlRing::Slice> lampSets;
    GlRing::Slice values;
};

/// Sets how results mix with what is there. Surfaces multiply by their alpha themselves.
void SetBlend(Blend blend, bool premultiplied);

} // namespace engine
