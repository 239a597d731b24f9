#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A symbol in one to three colours, which scales with its element.
class VaelUiGlyph final : public Graphic {
    COMPONENT(VaelUiGlyph, Graphic);

public:
    enum class Shape : uint8_t { Power, Check, Cross, Robot, Hex };

    void SetShape(Shape value);
    void SetColors(const Colour& main, const Colour& accent);
    void SetWeight(float value); ///< width of the lines, as a share of the element's shorter side

private:
    void Fill(GraphicMesh& mesh) override;

    Shape shape = Shape::Power;
    Colour accent = Colour::Bytes(251, 177, 57);
    float weight = 0.13f;
};
