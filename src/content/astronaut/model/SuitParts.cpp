#include "content/astronaut/model/SuitParts.h"
#include "content/materials/Materials.h"
#include "engine/graphics/MeshTools.h"
#include "engine/tasks/Parallel.h"

MeshData Painted(MeshData shape, Field colour, Field dark) {
    shape.uvs.resize(shape.positions.size());
    ParallelFor(
        shape.positions.size(),
        [&](size_t i) {
            shape.uvs[i] = {colour(shape.positions[i]), dark(shape.positions[i])};
        },
        256);
    return shape;
}

MeshData Placed(const MeshData& shape, const Mat4& at) {
    MeshData placed;
    Join(placed, shape, at);
    return placed;
}

MeshData WithMirrored(MeshData shape) {
    size_t forms = shape.shapes.size();
    Append(shape, MeshData(shape), Mirrored());
    shape.parts.clear();
    for (size_t i = forms; i < shape.shapes.size(); i++) shape.shapes[i].name.back() = 'L';
    return shape;
}

Outfit::Outfit(Model& model)
    : model(model), suit(model.Part("Suit")), gloves(model.Part("Gloves")), trim(model.Part("Trim")) {}

namespace {
// Metres by which leaving out triangles may move a surface: too little to be seen from an arm's length away.
constexpr float HardUnseen = 0.0003f, SoftUnseen = 0.0012f;
} // namespace

void Outfit::Soft(const char* material, MeshData shape, bool small) {
    Thin(shape, SoftUnseen);
    FollowBody(model, shape);
    (small ? trim : suit).Add(material, shape);
}

void Outfit::Hard(const char* bone, const char* material, const MeshData& shape, const Mat4& at) {
    MeshData placed = Placed(shape, at);
    Thin(placed, HardUnseen);
    if (placed.uvs.empty()) placed.uvs.assign(placed.positions.size(), Vec2(1));
    if (std::string_view(bone).ends_with(".R")) placed = WithMirrored(std::move(placed));
    FollowBone(model, placed, bone);
    std::string_view paint = material;
    bool small = paint == material::Metal || paint == material::Screen;
    (small ? trim : suit).Add(material, placed);
}
