#include "rules/places/ChunkGrid.h"
#include "engine/maths/Scalar.h"
#include "rules/places/CubeSphere.h"

Vec3 ChunkGrid::Direction(ChunkAddress chunk, float u, float v) const {
    float n = float(perFace);
    return CubeDirection(chunk.face, (float(chunk.x) + u) * 2 / n - 1, (float(chunk.y) + v) * 2 / n - 1);
}

ChunkPoint ChunkGrid::At(Vec3 direction) const {
    ChunkAddress chunk{CubeFaceOf(direction)};
    Vec2 place = FaceUV(direction, chunk.face).value_or(Vec2(0)) * float(perFace);
    chunk.x = Clamp(int(place.x), 0, perFace - 1);
    chunk.y = Clamp(int(place.y), 0, perFace - 1);
    return {chunk, place - Vec2(float(chunk.x), float(chunk.y))};
}
