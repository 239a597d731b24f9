#pragma once
#include "Game.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"

#include <memory>
#include <vector>

/// Makes what was just built grow out of the ground, with a hologram of what is still missing; or dissolves
/// what was taken down. On the view, until the effect ends. It only changes looks.
class VaelBuildReveal final : public Component {
    COMPONENT(VaelBuildReveal);

public:
    static void Grow(SceneObject& view);
    /// Stops everything that works in the view, and destroys it at the end.
    static void Dissolve(SceneObject& view);

    static float GrowingSeconds(float height);
    static float DissolvingSeconds(float height);

    void LateUpdate();

private:
    struct Part {
        Ref<MeshRenderer> renderer;
        std::vector<std::shared_ptr<Material>> materials; ///< its own
    };
    bool Begin(bool dissolves);
    void Show(float cut, float fade, float lift);
    void OnDestroyed() override;

    std::vector<Part> parts;
    std::vector<std::shared_ptr<Material>> cut; ///< in place of their own, and last the hologram
    float height = 0, seconds = 0, elapsed = 0;
    bool dissolving = false;
};
