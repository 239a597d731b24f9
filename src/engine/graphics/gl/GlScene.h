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

    /// Sorts the things of one camera and uploads their records. The gatherer's records get their values'
    /// places here.
    /// Where the processor draws, each thing gets the `lamps` that reach it.
    void Prepare(FrameGatherer& gathered, LampClusters* lamps = nullptr);

    /// What is drawn of things: their picture, only their depth, or how far they have moved over the picture.
    enum class Shows { Picture, Depth, Moves };
    /// The things of a view whose queue lies in the range.
    void Draw(int view, int fromQueue, int toQueue, Shows shows = Shows::Picture);

    bool readsDepth = false; ///< some see-through thing of this camera asks what lies behind it
    int draws = 0, instances = 0, triangles = 0; ///< counted since the frame began
    bool simple = false;                         ///< the processor draws
    /// For measuring the main thread's own work: everything but the draw calls.
    bool skipDrawCalls = false;

private:
    struct Sorted {
        uint64_t key;
        uint32_t item, views;
    };
    struct Item {
        const GatheredItem* gathered;
        uint32_t batch, values, firstIndex, indexCount, firstVertex;
        uint16_t arena, lampSet;
        bool bothFaces;
    };
    struct Command { // as OpenGL wants it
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
    void SetState(const Shader::State& state, Shader::Use use, const Run& run, Shows shows);

    GlGeometry& geometry;
    GlMaterials& materials;
    GlRing& ring;
    std::vector<Item> items;
    std::vector<Sorted> order;
    std::vector<Command> commands;
    std::vector<Run> runs;
    std::vector<uint32_t> instanceRecords;
    std::vector<GlRing::Slice> lampSets;
    GlRing::Slice values;
};

/// Sets how results mix with what is there. Surfaces multiply by their alpha themselves.
void SetBlend(Blend blend, bool premultiplied);

} // namespace engine
