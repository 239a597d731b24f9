#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A mouse pointer that shows what to do. Its tip is the element's pivot, and it hangs down to the right.
class VaelTutorialCursor final : public Graphic {
    COMPONENT(VaelTutorialCursor, Graphic);

public:
    static constexpr Vec2 Size{12, 20}; ///< in its units

    void Set(float unit, const Colour& fill, const Colour& outline);

private:
    void Fill(GraphicMesh& mesh) override;

    float unit = 2.6f;
    Colour outline{0.1f, 0.11f, 0.13f, 1};
};
