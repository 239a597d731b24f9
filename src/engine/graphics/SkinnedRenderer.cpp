#include "engine/graphics/SkinnedRenderer.h"

#include <algorithm>

namespace engine {

void SkinnedRenderer::Bind(std::vector<Ref<SceneObject>> to) {
    bones = std::move(to);
    bindPoses.clear();
    for (auto& bone : bones) {
        DVec3 origin = Object().ExactPosition();
        bindPoses.push_back(bone ? glm::inverse(bone->MatrixFrom(origin)) * Object().MatrixFrom(origin)
                                 : Mat4(1));
    }
    reaches.assign(bones.size(), 0);
    if (!mesh) return;
    const MeshData& data = mesh->Data();
    for (size_t i = 0; i < data.bones.size(); i++) {
        for (int k = 0; k < 4; k++) {
            size_t bone = data.bones[i][k];
            if (data.weights[i][k] == 0 || bone >= bones.size()) continue;
            reaches[bone] =
                std::max(reaches[bone], Length(TransformPoint(bindPoses[bone], data.positions[i])));
        }
    }
}

int SkinnedRenderer::FindShape(std::string_view shape) const {
    if (!mesh) return -1;
    auto& shapes = mesh->Data().shapes;
    auto found = std::find_if(shapes.begin(), shapes.end(), [&](auto& s) { return s.name == shape; });
    return found == shapes.end() ? -1 : int(found - shapes.begin());
}

void SkinnedRenderer::SetShape(int shape, float weight) {
    if (!mesh || shape < 0 || size_t(shape) >= mesh->Data().shapes.size()) return;
    shapeWeights.resize(mesh->Data().shapes.size());
    shapeWeights[size_t(shape)] = weight;
}

void SkinnedRenderer::SetShape(std::string_view shape, float weight) { SetShape(FindShape(shape), weight); }

float SkinnedRenderer::Shape(std::string_view shape) const {
    int index = FindShape(shape);
    return index >= 0 && size_t(index) < shapeWeights.size() ? shapeWeights[size_t(index)] : 0;
}

const std::shared_ptr<Mesh>& SkinnedRenderer::ShownMesh() {
    bool plain =
        std::all_of(shapeWeights.begin(), shapeWeights.end(), [](float weight) { return weight == 0; });
    if (!mesh || plain) return mesh;
    if (blendedFrom == mesh && blendedWeights == shapeWeights) return blended;

    std::vector<Vec3> positions = mesh->Data().positions, normals = mesh->Data().normals;
    for (size_t i = 0; i < std::min(shapeWeights.size(), mesh->Data().shapes.size()); i++) {
        const MeshData::Shape& shape = mesh->Data().shapes[i];
        float weight = shapeWeights[i] / 100;
        if (weight == 0) continue;
        for (size_t v = 0; v < shape.vertices.size(); v++) {
            positions[shape.vertices[v]] += shape.moves[v] * weight;
            if (!shape.normalMoves.empty() && !normals.empty())
                normals[shape.vertices[v]] += shape.normalMoves[v] * weight;
        }
    }
    if (blendedFrom != mesh) blended = std::make_shared<Mesh>(mesh->name + " (blended)", mesh->Data());
    blended->SetPositions(std::move(positions));
    if (!normals.empty()) blended->SetNormals(std::move(normals));
    blendedFrom = mesh;
    blendedWeights = shapeWeights;
    return blended;
}

// All vertices that follow a bone lie in a ball round it. The box contains all of these balls.
Bounds SkinnedRenderer::WorldBounds() const {
    Bounds box;
    Vec3 scale = glm::abs(Object().Scale());
    float largest = std::max({scale.x, scale.y, scale.z});
    for (size_t i = 0; i < std::min(bones.size(), reaches.size()); i++) {
        if (bones[i] && reaches[i] > 0)
            box.Add(Bounds::Around(bones[i]->Position(), Vec3(2 * reaches[i] * largest)));
    }
    return box.Empty() && mesh ? mesh->Box().Transformed(Object().WorldMatrix()) : box;
}

Bounds SkinnedRenderer::LocalBounds() const {
    return WorldBounds().Transformed(glm::inverse(Object().WorldMatrix()));
}

} // namespace engine
