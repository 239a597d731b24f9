#pragma once
#include "Game.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/SceneObject.h"

#include <optional>
#include <utility>
#include <vector>

namespace engine {
class Camera;
}

/// The lamps in a garage's hall. They light its inner faces and furniture, and the players, vehicles and
/// capsules in it, but nothing outside. On the same object as the garage, which adds this component.
class VaelGarageLights final : public Component {
    COMPONENT(VaelGarageLights);

public:
    void Update();

protected:
    void OnStart() override;

private:
    void AddLamp(SceneObject& to, const char* name, Vec3 place, Vec3 towards, float intensity, float angle);
    void DimLamps(const Camera& eye);

    std::vector<Ref<Renderer>> inner; ///< the hall's inner faces and furniture
    std::optional<bool> lit;        ///< whether the lamps light these; from afar they get even light instead
    Ref<SceneObject> rig, plainRig; ///< the second one has few lamps, for computers without a graphics card
    std::vector<std::pair<Ref<Light>, float>> lamps; ///< each with its undimmed intensity
    float shownDim = 1;
    double nextLook = 0; ///< unscaled time
};
