#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"
#include "rules/places/ChunkGrid.h"
#include "world/ground/ChunkMeshData.h"
#include <memory>
#include <span>

class VaelTerrain;

/// Makes the shapes of chunks from the computed ground. A detailed chunk meets its neighbours without a gap
/// whatever their detail: along its border it follows the edges of the coarse mesh. Pure; may be asked from
/// any thread.
class ChunkMesher {
public:
    explicit ChunkMesher(std::shared_ptr<const VaelTerrain> terrain);

    ChunkGrid Grid() const { return grid; }
    /// Mesh cells along the edge of a chunk.
    int Cells(bool detailed) const { return detailed ? coarse * multiplier : coarse; }

    ChunkMeshData PrepareChunkMesh(ChunkAddress chunk, bool detailed) const;

    /// Distance from the world's centre to the bare ground of the detailed mesh under a direction.
    float MeshGround(Vec3 direction) const;

    /// A mesh around `centre` from prepared data whose vertices stand at `positions`. The extra values of a
    /// detailed mesh lead each vertex to the coarse mesh.
    MeshData MakeMesh(const ChunkMeshData& data, std::span<const Vec3> positions, Vec3 centre) const;

    /// Two triangles for each of cells × cells squares of a grid of vertices.
    static std::vector<uint32_t> Triangles(int cells);

private:
    struct Sample {
        Vec3 point;
        Vec4 data;
    };
    template <class Corner> Sample Blend(Sample here, float u, float v, Corner&& corner) const;
    Sample MeshSample(ChunkAddress chunk, float u, float v) const;
    Vec3 Bedrock(ChunkAddress chunk, int column, int row) const;

    std::shared_ptr<const VaelTerrain> terrain;
    ChunkGrid grid;
    int coarse, multiplier;
};
