#pragma once
#include <memory>

namespace engine {

class Camera;
class Material;
class SceneObject;

/// Draws all visible mesh renderers of an object and its descendants once more in this frame, in another
/// material. This is for marks like "Vael/InteractionHighlight", "Vael/RemoveHighlight" and
/// "Vael/BuildPreviewDepth". If `only` is given, no other camera shows them.
void DrawOver(const SceneObject& root, const std::shared_ptr<Material>& material,
              const Camera* only = nullptr);

/// Removes everything but the renderers from an inactive copy of a model, so that it does nothing but show
/// the model. Rays pass through it.
void MakeLifeless(SceneObject& copy);

} // namespace engine
