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

    /// Updates which chunks are shown in detail. Each call adds one chunk at most; with `immediate`, it waits
    /// for all that should be near and adds them, except chunks whose cleaned ground a guest is still
    /// loading.
    void RefreshDetails(bool immediate);
    /// Starts the work for all chunks that should be near.
    void Begin();
    /// Whether everything that `Begin` started is done.
    bool Prepared() const;
    /// To be called each frame: moves detailed shapes out of the coarse ones or back, and repaints the dust
    /// of one chunk if necessary.
    void Blend();
    /// Adapts the triangles of one chunk, the one that needs it most, to the camera or, during a map view, to
    /// the player.
    void RefreshGroundLods();

    /// Updates the ground round the centre of a section that was finished or opened again. With `now`, a wave
    /// runs over it.
    void FinishSection(Vec3 centre, bool now);
    /// Must be called when the places that are kept free of dust have changed: near chunks then get new
    /// pictures of their dust, one per frame.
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
    static void ShowAgain(const WorldChunk& chunk); ///< has the ground map draw the chunk again
    static void ShowSections(WorldChunk& chunk);
    /// A picture of where stations and survey sites keep dust off a chunk; null if none stand on it.
    std::shared_ptr<Texture> DustFreeGround(const WorldChunk& chunk) const;
    void CareForFar(WorldChunk& chunk);
    /// Finds the place that the ground's triangles must fit, and the distance over which they get wider.
    /// Returns false if there is no camera.
    bool GroundView(Vec3& eye, float& scale) const;
    void BuildGround(WorldChunk& chunk, Vec3 eye, float scale);

    VaelWorld& world;
    std::shared_ptr<const ChunkMesher> mesher;
    GroundTriangles triangles;
    std::vector<Vec3> observerDirections;
    float detailDistance = 0; ///< metres, as of the last refresh
    int detailedChunks = 0;
};
