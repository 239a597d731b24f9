#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <vector>

/// A band with slanted sides: the bands, rims, shadows and highlights of the main menu's look. Its corners
/// are given relative to its element's pivot, y downwards, and may be far outside the element. The pointer
/// hits only the slanted shape, and only within the element and its hit margins.
class VaelSlant final : public Graphic {
    COMPONENT(VaelSlant, Graphic);

public:
    struct Band {
        float top = 0, bottom = 0;
        float leftTop = 0, leftBottom = 0, rightTop = 0, rightBottom = 0;
        bool operator==(const Band&) const = default;
    };
    /// Brightness at a height; between two stops it changes evenly.
    struct Stop {
        float y, shade;
        bool operator==(const Stop&) const = default;
    };
    /// Everything that its mesh depends on, except the colour.
    struct Look {
        Band band;
        std::shared_ptr<Texture> texture;
        float tile = 0; ///< units covered by one copy of the texture
        Vec2 offset{0}; ///< moves the texture, in texture coordinates
        std::vector<Stop> stops;
        float fadeLeft = 1, fadeRight = 1; ///< alpha at the left and the right side
        float feather = 0;                 ///< units over which the sides fade out, beyond the band
        bool operator==(const Look&) const = default;
    };
    const Look& GetLook() const { return look; }
    void SetLook(Look value);
    void SetBand(const Band& band);

    float Shade(float y) const;

private:
    void Fill(GraphicMesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override { return look.texture; }
    bool Hits(Vec2 point) const override;

    Look look;
};
