#include "world/ground/GroundHorizon.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/MeshRenderer.h"
#include "rules/numbers/HideReasons.h"
#include "world/dust/view/ChunkBanks.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

#include <algorithm>

namespace {

constexpr int Points = 4;        // each chunk is tested at a grid of this many by this many points
constexpr float Moved = 1;       // metres that the eye moves before the chunks are tested again
constexpr float LeastHeight = 2; // metres that ground may rise above the highest vertex of its coarse mesh

/// Whether the line from the eye to a place runs well below the ground where it comes nearest to the world's
/// centre.
bool Behind(const WorldGround& ground, Vec3 eye, Vec3 place) {
    Vec3 sight = place - eye;
    float along = -Dot(eye, sight) / std::max(LengthSquared(sight), 1e-6f);
    if (along <= 0 || along >= 1) return false; // the line comes nearest to the centre at one of its ends
    Vec3 lowest = eye + sight * along;
    return Length(lowest) < ground.GroundFloorAt(lowest);
}

} // namespace

GroundHorizon::GroundHorizon(WorldGround& ground) : ground(ground) {
    for (auto& chunk : ground.Chunks()) {
        float highest = 0;
        for (Vec3 vertex : chunk->shape.coarseVertices) highest = std::max(highest, Length(vertex));
        size_t side = size_t(std::lround(std::sqrt(float(chunk->shape.coarseVertices.size()))));
        for (size_t i = 0; i < Points * Points; i++) {
            size_t column = i % Points * (side - 1) / (Points - 1),
                   row = i / Points * (side - 1) / (Points - 1);
            tops.push_back(Normalize(chunk->shape.coarseVertices[row * side + column]) *
                           (highest + LeastHeight));
        }
    }
    hook = Graphics::BeforeCamera().Add([this](Camera& camera) {
        const SceneObject* moon = this->ground.Chunks().front()->object->Parent();
        if (moon) HideFor(Vec3(camera.Object().ExactPosition() - moon->ExactPosition()));
    });
}

GroundHorizon::~GroundHorizon() { Graphics::BeforeCamera().Remove(hook); }

void GroundHorizon::HideFor(Vec3 eye) {
    if (Distance(eye, lastEye) < Moved) return;
    lastEye = eye;
    const Vec3* top = tops.data();
    for (auto& chunk : ground.Chunks()) {
        bool hidden =
            std::all_of(top, top + Points * Points, [&](Vec3 place) { return Behind(ground, eye, place); });
        top += Points * Points;
        if (chunk->renderer) chunk->renderer->SetHidden(hide_reason::BehindTheMoon, hidden);
        if (chunk->banks && chunk->banks->sheet)
            chunk->banks->sheet->SetHidden(hide_reason::BehindTheMoon, hidden);
    }
}
