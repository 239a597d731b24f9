#include "content/kit/Model.h"
#include "content/materials/Materials.h"
#include <utility>

namespace {

void JoinPiece(std::vector<ModelPart::Piece>& pieces, const char* material, const MeshData& shape,
               const Mat4& at = Mat4(1)) {
    for (ModelPart::Piece& piece : pieces) {
        if (std::string_view(piece.material) == material) return Join(piece.shape, shape, at);
    }
    Join(pieces.emplace_back(ModelPart::Piece{material, {}}).shape, shape, at);
}

} // namespace

void ModelPart::Add(const char* material, const MeshData& shape, const Mat4& at) {
    JoinPiece(pieces, material, shape, at);
}

void ModelPart::AddAfar(size_t level, const char* material, const MeshData& shape, const Mat4& at) {
    if (afar.size() <= level) afar.resize(level + 1);
    JoinPiece(afar[level], material, shape, at);
}

void ModelPart::AddBoth(const char* material, const MeshData& shape, const Mat4& at) {
    Add(material, shape, at);
    Add(material, shape, Mirrored() * at);
}

void OnePaint(ModelPart& part) {
    auto paint = [](std::vector<ModelPart::Piece>& all) {
        for (ModelPart::Piece& piece : std::exchange(all, {})) {
            std::optional<float> place = material::InPaints(piece.material);
            if (place) piece.shape.uvs.assign(piece.shape.positions.size(), Vec2(*place, 0));
            JoinPiece(all, place ? material::Paints : piece.material, piece.shape);
        }
    };
    paint(part.pieces);
    for (auto& level : part.afar) paint(level);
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
