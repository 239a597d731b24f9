#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

/// A mouse pointer that shows what to do. Its tip is at the element's pivot.
class VaelTutorialCursor final : public Graphic {
    COMPONENT(VaelTutorialCursor, Graphic);

public:
    VaelTutorialCursor() { SetTakesPointer(false); }

    void SetUnit(float value); ///< sets its size: it is twenty units tall

private:
    void Fill(GraphicMesh& mesh) override;

    float unit = 2.6f;
};
