#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"
#include "engine/maths/Scalar.h"
#include "rules/places/ChunkGrid.h"
#include "world/ground/ChunkMeshData.h"
#include <memory>
#include <span>

class VaelTerrain;

/// Makes the shapes of chunks from the computed ground. A detailed chunk meets its neighbours without a gap,
/// whether these are detailed or not: along its border it follows the edges of the coarse mesh. Pure; may be
/// called from any thread.
class ChunkMesher {
public:
    explicit ChunkMesher(std::shared_ptr<const VaelTerrain> terrain);

    ChunkGrid Grid() const { return grid; }
    /// Mesh cells along the edge of a chunk.
    int Cells(bool detailed) const { return detailed ? coarse * multiplier : coarse; }

    ChunkMeshData PrepareChunkMesh(ChunkAddress chunk, bool detailed) const;

    /// Distance from the world's centre to the bare ground of the detailed mesh in a direction.
    float MeshGround(Vec3 direction) const;

    /// Returns the distance from the world's centre at which a direction meets a grid of ground points, and
    /// the normal of the triangle there. `local` is that place on the grid, 0 to 1 each way.
    template <class P> static float Leave(Vec3 direction, Vec2 local, int cells, P&& point, Vec3& normal) {
        Vec2 place = local * float(cells);
        int column = Clamp(int(place.x), 0, cells - 1), row = Clamp(int(place.y), 0, cells - 1);
        // Whether the place is in the first of the square's two triangles, as `Triangles` lists them
        bool lower = place.x - float(column) + place.y - float(row) <= 1;
        Vec3 a = lower ? point(column, row) : point(column + 1, row + 1);
        Vec3 b = point(column + 1, row), c = point(column, row + 1);
        normal = Normalize(lower ? Cross(b - a, c - a) : Cross(c - a, b - a));
        float facing = Dot(direction, normal);
        return std::abs(facing) > 1e-3f ? Dot(a, normal) / facing : Length(a);
    }

    /// Makes a mesh from prepared data, with its vertices at `positions`, but relative to `centre`. In a
    /// detailed mesh, each vertex's extra value leads from it to the coarse mesh.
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
