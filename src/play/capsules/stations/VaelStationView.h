#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {
class Camera;
class Light;
class Material;
class Mesh;
class MeshRenderer;
class ReflectionProbe;
} // namespace engine

/// Draws a station only from within a kilometre. On the building's root, beside its `VaelCollector`.
class VaelStationView final : public Component {
    COMPONENT(VaelStationView);

public:
    static constexpr float HideDistance = 1000; ///< metres

    /// A simpler shape for a part of the building: shown on weak machines, and used for its shadow on all.
    struct Plain {
        Ref<MeshRenderer> part;
        std::shared_ptr<Mesh> mesh;
        std::vector<std::shared_ptr<Material>> materials;
        Ref<MeshRenderer> shadow{}; ///< of that shape
    };
    std::vector<Plain> plain;

    bool Hidden() const { return hidden; }

    void LateUpdate();

private:
    void OnStart() override;
    void Hide(bool on);
    void DimLamps();
    void ChooseMeshes();
    void AddPlainShadows();
    void ChooseShadows(const Camera& eye, bool inside);
    void FitTo(const Camera& eye);

    bool hidden = false, showsPlain = false;
    double nextCheck = 0;
    std::vector<Ref<Light>> switchedOff;                    // by hiding
    std::vector<std::pair<Ref<Light>, float>> hallLamps;    // with their strength
    std::vector<Ref<Light>> shadowLamps;                    // which throw shadows, but not on weak machines
    std::vector<std::pair<Ref<Light>, uint32_t>> wallLamps; // with what they light
    float shownExposure = 1;
    std::vector<Ref<ReflectionProbe>> probes; // of the hall, which is only mirrored in itself
};
