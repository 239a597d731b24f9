#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// One of the radio's symbols in a single colour, filling its element.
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
