#pragma once
#include "Game.h"
#include "engine/ui/Image.h"

namespace engine {
class Canvas;
class Material;
} // namespace engine

/// Fills its element with drifting stars and, optionally, the moon with a ring that shows progress, for
/// screens that cover everything.
class VaelNightSky final : public Component {
    COMPONENT(VaelNightSky);

public:
    static constexpr float RingOverVael = 1.2343751f; ///< the ring's diameter, as a multiple of the moon's

    explicit VaelNightSky(bool withVael = true, bool ring = true) : withVael(withVael), ring(ring) {}

    /// Places the moon: its middle as shares of the element, from the lower left corner; its width as a share
    /// of the element's height.
    void Place(Vec2 middle, float diameter) {
        centre = middle;
        height = diameter;
    }
    void Progress(float value); ///< how much of the ring is filled, 0 to 1
    Image& Sky() const { return *sky; }

    void LateUpdate();

protected:
    void OnCreated() override;

private:
    Ref<Image> sky, vael;
    std::shared_ptr<Material> skyMaterial, vaelMaterial;
    double startedAt = 0;
    float turnedFrom = 0;
    Vec2 centre{0.5f};
    float height = 0.32f;
    bool withVael, ring;
};
