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

    /// A simpler shape for a part of the building: drawn on weak computers, and used for most shadows on
    /// others.
    struct Plain {
        Ref<MeshRenderer> part;
        std::shared_ptr<Mesh> mesh;
        std::vector<std::shared_ptr<Material>> materials;
        Ref<MeshRenderer> shadow{}; ///< throws the simpler shape's shadows; isn't drawn itself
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
    std::vector<Ref<Light>> switchedOff;                 // those that `Hide` has switched off
    std::vector<std::pair<Ref<Light>, float>> hallLamps; // each with its full strength
    std::vector<Ref<Light>> shadowLamps;                 // those that throw shadows, except on weak computers
    std::vector<std::pair<Ref<Light>, uint32_t>> wallLamps; // those for the outer walls, with their masks
    float shownExposure = 1;
    std::vector<Ref<ReflectionProbe>> probes; // reflections of the hall, used only inside it
};
