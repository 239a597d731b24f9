#include "content/kit/Model.h"

void ModelPart::Add(const char* material, const MeshData& shape, const Mat4& at) {
    for (Piece& piece : pieces) {
        if (std::string_view(piece.material) == material) return Join(piece.shape, shape, at);
    }
    Join(pieces.emplace_back(Piece{material, {}}).shape, shape, at);
}

void ModelPart::AddBoth(const char* material, const MeshData& shape, const Mat4& at) {
    Add(material, shape, at);
    Add(material, shape, Mirrored() * at);
}

ModelPart& Model::Part(std::string name, Vec3 position, Quat rotation, ModelPart* parent) {
    ModelPart& part = parts.emplace_back();
    part.name = std::move(name);
    part.position = position;
    part.rotation = rotation;
    part.parent = 0;
    for (size_t i = 0; i < parts.size(); i++) {
        if (&parts[i] == parent) part.parent = int(i);
    }
    return part;
}
