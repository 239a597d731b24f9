#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "play/culling/VaelInteriorLit.h"
#include "rules/records/VaelDroppedCanister.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

class VaelWorld;
namespace engine {
class Collider;
class Texture;
} // namespace engine

/// How full a capsule is, 0 to 1.
inline float CapsuleFill(const VaelDroppedCanister& capsule) {
    return capsule.capacity > 0 ? std::min(1.0f, float(capsule.kilograms / capsule.capacity)) : 0;
}

/// One capsule seen close up. Shows what is in it and how much; sand and dust lie behind glass, stone is a
/// block of its own. On the root of the capsule's model.
class VaelDustCanisterView final : public Component {
    COMPONENT(VaelDustCanisterView);

public:
    // Given by the model
    std::vector<std::shared_ptr<Mesh>> gaugeLevels; ///< from empty to full
    std::shared_ptr<Texture> sandTexture;
    Vec4 stoneGlow{4.2f, 0.62f, 0.04f, 1}; ///< glow of a block fresh from the press, as a linear colour

    /// The world whose record it shows; none for a capsule that is only for show.
    Ref<VaelWorld> world;
    CapsuleId id;

    /// From now on the view shows another capsule, and is solid.
    void Bind(VaelWorld& world, CapsuleId id);
    /// Puts the view at a place, and shows what is in the capsule.
    void Show(const VaelDroppedCanister& capsule, DVec3 position, Quat rotation);
    void ShowContents(const VaelDroppedCanister& capsule);
    void ShowContents(VaelCargo cargo, float fill); ///< `fill` is from 0 to 1

    /// For a capsule that rides on a belt, or that a crewmate has thrown: it passes through everything, and
    /// can still be aimed at.
    void SetPassesThrough(bool on);
    /// For a capsule that a player or a vehicle carries: nothing touches it, and no ray meets it.
    void MakeLifeless();

protected:
    void OnCreated() override;

private:
    void ShowCargo(VaelCargo cargo);
    void ShowHeat(double madeAt);

    Ref<SceneObject> dust, stone;
    Ref<MeshRenderer> dustRenderer, gauge, stoneRenderer;
    std::shared_ptr<Texture> dustTexture;
    std::vector<Ref<Collider>> colliders;
    VaelCargo shownCargo = VaelCargo::Dust;
    int shownLevel = -1;
    float shownHeat = -1;
    bool passesThrough = false;
    std::optional<VaelInteriorLit::Room> room; ///< the room whose lamps light its parts
};
