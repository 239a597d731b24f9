#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A picture of a mouse pointer, which shows the player what to do. Its tip is at the element's pivot.
class VaelTutorialCursor final : public Graphic {
    COMPONENT(VaelTutorialCursor, Graphic);

public:
    VaelTutorialCursor() { SetTakesPointer(false); }

    void SetUnit(float value); ///< the pointer is 20 × `value` units tall

private:
    void Fill(GraphicMesh& mesh) override;

    float unit = 2.6f;
};
