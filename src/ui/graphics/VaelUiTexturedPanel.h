#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A plate with round corners, filled with a repeating texture that can scroll.
class VaelUiTexturedPanel final : public Graphic {
    COMPONENT(VaelUiTexturedPanel, Graphic);

public:
    std::shared_ptr<Texture> texture; ///< must have `TextureWrap::Repeat`
    float radius = 10;                ///< of the corners, in units
    float tile = 64;                  ///< units covered by one copy of the texture, at least 1

    void Shift(Vec2 repetitions);
    /// Texture coordinates at a point in the element's space.
    Vec2 Uv(Vec2 point, const engine::Rect& rect) const;

private:
    void Fill(GraphicMesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override { return texture; }

    Vec2 offset{0}; ///< how far `Shift` has moved the texture, in copies of it
};
