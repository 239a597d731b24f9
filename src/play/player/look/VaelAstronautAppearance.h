#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/player/look/VaelAstronautLook.h"

#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace engine {
class Material;
class Renderer;
} // namespace engine

/// Paints a look onto one astronaut's model. Shows the player's own look until it is told to be a crewmate.
class VaelAstronautAppearance final : public Component {
    COMPONENT(VaelAstronautAppearance);

public:
    // Given by whoever makes the model
    bool followLocal = true;
    std::vector<Ref<Renderer>> suitParts;
    Ref<Renderer> eyes; ///< of the visor

    /// What is shown; none before the first time.
    const std::optional<VaelAstronautLook>& Look() const { return look; }
    void Show(const VaelAstronautLook& look);
    /// From now on the player is somebody else. Without a look they keep the one they have.
    void ShowCrewmate(const VaelAstronautLook* look);
    /// Something that the player wears besides, such as a jetpack, takes their colours.
    void Wear(Renderer& part);
    /// Other eyes for a while, as when the player is knocked out; negative: their own again.
    void OverrideEyes(int style);

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void ShowLocal();
    void TakeMaterials();
    void Paint(Material& suit) const;

    std::optional<VaelAstronautLook> look;
    /// This body's, by the shared ones.
    std::map<std::shared_ptr<Material>, std::shared_ptr<Material>> suitMaterials;
    std::shared_ptr<Material> eyeMaterial;
    int eyeOverride = -1;
};
