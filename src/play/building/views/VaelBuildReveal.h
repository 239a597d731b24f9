#pragma once
#include "Game.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"

#include <memory>
#include <vector>

/// Shows something newly built growing from the bottom up, with a hologram of the part that is still missing,
/// or something removed dissolving. Sits on that thing's object until the effect ends.
class VaelBuildReveal final : public Component {
    COMPONENT(VaelBuildReveal);

public:
    static void Grow(SceneObject& view);
    /// Disables everything in the view except what draws it, and destroys the view once it has dissolved.
    static void Dissolve(SceneObject& view);

    static float GrowingSeconds(float height);
    static float DissolvingSeconds(float height);

    void LateUpdate();

private:
    struct Part {
        Ref<MeshRenderer> renderer;
        std::vector<std::shared_ptr<Material>> materials; ///< the renderer's own, restored after the effect
    };
    bool Begin(bool dissolves);
    void Show(float cut, float fade, float lift);
    void OnDestroyed() override;

    std::vector<Part> parts;
    std::vector<std::shared_ptr<Material>> cut; ///< materials with the effect; the last is the hologram
    float height = 0, seconds = 0, elapsed = 0;
    bool dissolving = false;
};
