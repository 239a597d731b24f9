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

/// Paints a look onto one astronaut's model. Shows the player's own look until `ShowCrewmate` is called.
class VaelAstronautAppearance final : public Component {
    COMPONENT(VaelAstronautAppearance);

public:
    // The code that makes the model sets `suitParts` and `eyes`
    bool followLocal = true;
    std::vector<Ref<Renderer>> suitParts;
    Ref<Renderer> eyes; ///< the visor, which shows the eyes

    /// The look that is shown now; none until the first one is.
    const std::optional<VaelAstronautLook>& Look() const { return look; }
    void Show(const VaelAstronautLook& look);
    /// From now on shows a crewmate's look. If that is null, the model keeps the look it has.
    void ShowCrewmate(const VaelAstronautLook* look);
    /// Paints something else that the astronaut wears, such as a jetpack, in their colours.
    void Wear(Renderer& part);
    /// Shows other eyes for a while, for example when the player is knocked out; a negative style restores
    /// their own.
    void OverrideEyes(int style);

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void ShowLocal();
    void TakeMaterials();
    void Paint(Material& suit) const;

    std::optional<VaelAstronautLook> look;
    /// This body's own copies of its materials, by the shared material that each replaces.
    std::map<std::shared_ptr<Material>, std::shared_ptr<Material>> suitMaterials;
    std::shared_ptr<Material> eyeMaterial;
    int eyeOverride = -1;
};
