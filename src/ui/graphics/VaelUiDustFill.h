#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// Shows how full a dust container is: dust with a gently moving surface, in a round shape or a box with
/// round corners.
class VaelUiDustFill final : public Graphic {
    COMPONENT(VaelUiDustFill, Graphic);

public:
    std::shared_ptr<Texture> texture; ///< of the dust; it repeats
    float tile = 84;                  ///< units covered by one copy of the texture
    float wave = 1.4f;                ///< units that the calm surface moves up and down
    Colour deep{0.46f, 0.48f, 0.55f, 1};
    float corner = -1; ///< radius of a box's corners; below 0 the shape is round

    // Set `level` yourself, or let `EaseTo` move it.
    float level = 0; ///< 0 empty, 1 full
    float slosh = 0; ///< 0: calm; higher values raise and speed up the waves
    /// Makes the level glide to a target. The first target is shown at once.
    void EaseTo(float target);

    void Update();

    /// The container's shape, relative to its middle.
    struct Shape {
        float halfWidth, halfHeight, radius;
        float Half(float x) const; ///< half its height at x
    };
    /// Slow, because an element's size is worked out from all its parents: call this once for each drawing.
    Shape GetShape() const;
    /// The height of the dust's surface at x, measured from the container's middle.
    float Surface(float x, const Shape& shape) const;

private:
    void Fill(GraphicMesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override { return texture; }
    Colour Depth(float below, float deepest) const;

    float phase = 0;
    float goal = -1; // below 0 until `EaseTo` is called
    float drawnLevel = 0;
};
