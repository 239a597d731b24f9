#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A ball seen from the front, wrapped in a texture that turns with it, as large as fits into its element.
class VaelUiGlobe final : public Graphic {
    COMPONENT(VaelUiGlobe, Graphic);

public:
    std::shared_ptr<Texture> texture; ///< it repeats; none: white
    /// Copies of the texture round the equator, and from pole to pole.
    float repeatsAround = 2, repeatsUp = 1;

    void Turn(float radians);
    /// Texture coordinates at a point of the disc, whose radius is 1.
    Vec2 Uv(Vec2 point) const;

private:
    void Fill(GraphicMesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override { return texture; }

    float spin = 0; ///< how far the ball has turned, in radians
};
