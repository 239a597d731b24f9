#include "rules/places/VaelSurfaceUV.h"

Vec2 VaelSurfaceUV::Atlas(int face, float u, float v) {
    return {(u * 0.95f + 0.025f + float(face % 3)) / 3, (v * 0.95f + 0.025f + float(face / 3)) * 0.5f};
}

void VaelSurfaceUV::Apply(MeshData& mesh, ChunkAddress chunk, int chunksPerFace,
                          std::span<const Vec2> localUV) {
    float n = float(chunksPerFace);
    mesh.uvs2.clear();
    mesh.uvs2.reserve(localUV.size());
    for (Vec2 uv : localUV)
        mesh.uvs2.push_back(Atlas(chunk.face, (uv.x + float(chunk.x)) / n, (uv.y + float(chunk.y)) / n));
}
