#pragma once
#include <memory>

namespace engine {

class Camera;
class Material;
class SceneObject;

/// Draws all meshes that an object and its children show once more in another material, in this frame: for
/// marks like "Vael/InteractionHighlight", "Vael/RemoveHighlight" and "Vael/Hologram". With a camera, only
/// that one shows it.
void DrawOver(const SceneObject& root, const std::shared_ptr<Material>& material,
              const Camera* only = nullptr);

/// Strips an inactive copy of a model of all but its looks: nothing in it will wake, and rays pass through
/// it.
void MakeLifeless(SceneObject& copy);

} // namespace engine
