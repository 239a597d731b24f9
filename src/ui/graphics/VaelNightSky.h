#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"

#include <memory>

namespace engine {
class Element;
class Image;
class Material;
} // namespace engine

/// Fills a canvas with moving stars and, if wished, a slowly turning picture of the moon with a ring that
/// shows progress. Its screen makes it when it opens and calls `Update` every frame; the images go with the
/// canvas.
class VaelNightSky {
public:
    static constexpr float RingOverVael = 1.2343751f; ///< the ring's size relative to the moon's

    VaelNightSky(Element& canvasRoot, bool withVael, bool ring);

    Image& Sky() const { return *sky; } ///< let it take the pointer to catch clicks everywhere
    Element* Vael() const { return vael; }

    /// The moon's middle as shares of the canvas, and its width as a share of the canvas's height.
    void Place(Vec2 middle, float diameter) { centre = middle, height = diameter; }
    void Progress(float share);
    void Update();

private:
    Image& Stretched(std::string name) const;

    Ref<Element> canvas;
    Ref<Image> sky;
    Ref<Element> vael;
    std::shared_ptr<Material> skyMaterial, vaelMaterial;
    double startedAt;
    float turnedFrom;
    Vec2 centre{0.5f, 0.5f};
    float height = 0.32f;
};
