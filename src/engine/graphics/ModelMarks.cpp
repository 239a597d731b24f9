#include "engine/graphics/ModelMarks.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/MeshRenderer.h"

namespace engine {

void DrawOver(const SceneObject& root, const std::shared_ptr<Material>& material, const Camera* only) {
    for (MeshRenderer* shown : root.AllInChildren<MeshRenderer>(false)) {
        if (!shown->Running() || !shown->mesh || shown->Hidden()) continue;
        // Positions are doubles: with floats, the mark would flicker against the model far from the world's
        // centre.
        DVec3 place = shown->Object().ExactPosition();
        DMat4 matrix(shown->Object().MatrixFrom(place));
        matrix[3] = DVec4(place, 1);
        for (int part = 0; part < shown->mesh->Parts(); part++) {
            DrawMesh(shown->mesh, part, material, matrix,
                     {.castShadows = CastShadows::Off, .receiveShadows = false}, nullptr, only);
        }
    }
}

// Components are destroyed, not switched off: otherwise, their `OnCreated` would still run.
void MakeLifeless(SceneObject& copy) {
    constexpr int NeverHit = 2; // see `SceneObject::Layer`
    std::vector<SceneObject*> all{&copy};
    for (size_t i = 0; i < all.size(); i++) {
        for (Component* part : all[i]->Components()) {
            if (!part->Type().IsA(TypeOf<Renderer>())) part->DestroyNow();
        }
        for (SceneObject* child : all[i]->Children()) all.push_back(child);
    }
    copy.SetLayerOfTree(NeverHit);
}

} // namespace engine
