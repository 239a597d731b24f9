#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A sign of the radio in one colour, as large as its element.
class VaelRadioGlyph final : public Graphic {
    COMPONENT(VaelRadioGlyph, Graphic);

public:
    enum class Shape : uint8_t {
        Play,
        Pause,
        Next,
        Previous,
        Shuffle,
        Repeat,
        RepeatOne,
        Speaker,
        Muted,
        Broadcast,
        Note,
        Plus,
        Up,
        Down,
        Bin,
        PlayNext
    };

    void Set(Shape newShape, const Colour& tint);
    Shape GetShape() const { return shape; }

private:
    void Fill(GraphicMesh& mesh) override;

    Shape shape = Shape::Play;
};
