#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/places/ChunkGrid.h"
#include "world/ground/GroundTriangles.h"
#include <memory>
#include <vector>

class ChunkMesher;
class VaelWorld;
struct WorldChunk;
namespace engine {
class SceneObject;
class Texture;
} // namespace engine

/// Decides which chunks are shown in detail, and swaps their meshes and collision. A new detailed mesh grows
/// out of the coarse one and sinks back into it, so that nobody sees the change. Owned by the ground.
class GroundDetail {
public:
    GroundDetail(VaelWorld& world, std::shared_ptr<const ChunkMesher> mesher);

    /// At most one chunk becomes near at a call; with `immediate` all that are wanted, and it waits for them.
    void RefreshDetails(bool immediate);
    /// Starts the work for all chunks that are wanted near.
    void Begin();
    /// Whether everything that `Begin` started is done.
    bool Prepared() const;
    /// Each frame: moves the shapes that change.
    void Blend();
    /// Fits the triangles of the chunk that needs it most to the camera.
    void RefreshGroundLods();

    /// A section is finished, now or long ago: its dust vanishes.
    void FinishSection(Vec3 centre, bool now);
    /// Other places are free of dust now: near chunks get new pictures of it, one a frame.
    void ForgetPaintedDust();

    const std::vector<Vec3>& ObserverDirections() const { return observerDirections; }
    int DetailedChunks() const { return detailedChunks; }

private:
    void RefreshObservers();
    bool NearObservers(const WorldChunk& chunk) const;
    bool ChunkInDetailRange(const WorldChunk& chunk, Vec3 observer, float distance) const;
    void BeginDetail(WorldChunk& chunk);
    bool BecomeNear(WorldChunk& chunk, bool immediate);
    void BecomeFar(WorldChunk& chunk);
    /// Gives the shader a picture of the chunk's untouched dust.
    void PaintDust(WorldChunk& chunk) const;
    static void ForgetPicture(WorldChunk& chunk);
    static void ShowAgain(const WorldChunk& chunk); ///< as it looks now, also where a map keeps that
    static void ShowSections(WorldChunk& chunk);
    /// Where foundations and stations keep dust off a chunk; none where they stand elsewhere.
    std::shared_ptr<Texture> DustFreeGround(const WorldChunk& chunk) const;
    void CareForFar(WorldChunk& chunk);
    bool GroundView(Vec3& eye, float& scale) const;
    void BuildGround(WorldChunk& chunk, Vec3 eye, float scale);

    VaelWorld& world;
    std::shared_ptr<const ChunkMesher> mesher;
    GroundTriangles triangles;
    std::vector<Vec3> observerDirections;
    float detailDistance = 0; ///< metres, as of the last refresh
    int detailedChunks = 0;
};
