#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {
class Light;
} // namespace engine

/// Draws a station only from within a kilometre. On the building's root, beside its `VaelCollector`.
class VaelStationView final : public Component {
    COMPONENT(VaelStationView);

public:
    static constexpr float HideDistance = 1000; ///< metres

    bool Hidden() const { return hidden; }

    void LateUpdate();

private:
    void OnStart() override;
    void Hide(bool on);
    void DimLamps();

    bool hidden = false;
    double nextCheck = 0;
    std::vector<Ref<Light>> switchedOff;                 // by hiding
    std::vector<std::pair<Ref<Light>, float>> hallLamps; // with their strength
    float shownExposure = 1;
};
