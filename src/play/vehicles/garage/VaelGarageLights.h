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

/// The lamps under a garage's roof. They light its inner faces and what stands in the hall, nothing outside.
/// Beside the garage, which adds them.
class VaelGarageLights final : public Component {
    COMPONENT(VaelGarageLights);

public:
    void Update();

protected:
    void OnStart() override;

private:
    void AddLamp(SceneObject& to, const char* name, Vec3 place, Vec3 towards, float intensity, float angle);
    void DimLamps(const Camera& eye);

    std::vector<Ref<Renderer>> inner; ///< faces and things of the hall
    std::optional<bool> lit;          ///< whether lamps light them; from afar they shine evenly
    Ref<SceneObject> rig, plainRig;   ///< the second one has few lamps, for machines without a graphics card
    std::vector<std::pair<Ref<Light>, float>> lamps; ///< with their intensities by day
    float shownDim = 1;
    double nextLook = 0; ///< unscaled time
};
