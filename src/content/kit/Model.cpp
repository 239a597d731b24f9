#include "content/kit/Model.h"
#include "content/materials/Materials.h"
#include <utility>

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

void OnePaint(ModelPart& part) {
    auto pieces = std::exchange(part.pieces, {});
    for (ModelPart::Piece& piece : pieces) {
        std::optional<float> place = material::InPaints(piece.material);
        if (place) piece.shape.uvs.assign(piece.shape.positions.size(), Vec2(*place, 0));
        part.Add(place ? material::Paints : piece.material, piece.shape);
    }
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
