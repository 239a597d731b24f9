#pragma once
#include <memory>

namespace engine {

class Camera;
class Material;
class SceneObject;
class Template;

/// Draws all meshes that an object and its children show once more in another material, in this frame: for
/// marks like "Vael/InteractionHighlight", "Vael/RemoveHighlight" and "Vael/Hologram". With a camera, only
/// that one shows it.
void DrawOver(const SceneObject& root, const std::shared_ptr<Material>& material,
              const Camera* only = nullptr);

/// A copy of a model that only shows itself: nothing in it wakes, and rays pass through it.
SceneObject& CreateLifeless(const Template& model, SceneObject* parent = nullptr);

} // namespace engine
