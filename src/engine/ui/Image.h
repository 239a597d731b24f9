#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/Sprite.h"

namespace engine {

/// Shows a sprite, a texture, or a plain colour when it has neither.
class Image final : public Graphic {
    COMPONENT(Image, Graphic);

public:
    enum class Mode : uint8_t {
        Simple, ///< stretched over the rectangle
        Sliced, ///< corners keep their size, edges and middle stretch
        Tiled,  ///< edges and middle repeat
        Filled  ///< only the part that `SetFill` chooses
    };
    enum class FillFrom : uint8_t { Left, Right, Bottom, Top, Clockwise, CounterClockwise };

    const std::shared_ptr<const Sprite>& GetSprite() const { return sprite; }
    void SetSprite(std::shared_ptr<const Sprite> value);
    void SetMode(Mode value);
    /// Draws borders and tiles smaller by this factor.
    void SetBorderScale(float divisor);
    float BorderScale() const { return borderScale; }
    void SetKeepAspect(bool on);
    /// Shows only this share of the image, 0 to 1, from this side on. `Clockwise` and `CounterClockwise`
    /// begin at the top.
    void SetFill(float amount, FillFrom from = FillFrom::Left);

    /// Shows any texture, even one that a camera draws into. `window` is the part of it that shows, in
    /// texture coordinates.
    void SetTexture(std::shared_ptr<Texture> value, engine::Rect window = {0, 0, 1, 1});
    const std::shared_ptr<Texture>& GetTexture() const { return texture; }

private:
    void Fill(GraphicMesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override;
    bool IsPlainBox() const override { return !sprite && !texture && mode != Mode::Filled; }

    /// Which part of the drawn texture holds the picture, in texture coordinates, and the `VertexCode` of its
    /// vertices, which tells the shader what they show.
    struct Source {
        engine::Rect area{0, 0, 1, 1};
        uint32_t code = 0;
    };
    Source FindSource() const;
    engine::Rect DrawnRect() const;
    void FillSlices(GraphicMesh& mesh, const Source& source, engine::Rect rect) const;
    void FillPart(GraphicMesh& mesh, const Source& source, engine::Rect rect) const;

    std::shared_ptr<const Sprite> sprite;
    std::shared_ptr<Texture> texture;
    engine::Rect window{0, 0, 1, 1};
    Mode mode = Mode::Simple;
    FillFrom from = FillFrom::Left;
    float fill = 1, borderScale = 1;
    bool keepAspect = false;
};

} // namespace engine
