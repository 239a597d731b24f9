#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/ui/Graphic.h"

#include <vector>

namespace engine {
struct PointerEvent;
}

/// An area for handwriting, by the player's pointer or by code through `Pen`. Its colour is that of the ink.
class VaelUiInk final : public Graphic {
    COMPONENT(VaelUiInk, Graphic);

public:
    static constexpr int MaxPoints = 4000; ///< after that, the pen is empty

    float width = 3.4f;  ///< of the strokes
    bool locked = false; ///< takes no more ink
    Event<> Changed;     ///< raised when ink is added or erased

    /// Moves the pen to a point in the element's space, drawing while it is down. Each time it is put down, a
    /// new stroke begins.
    void Pen(Vec2 point, bool down);
    void Clear();

    /// The length of all strokes together.
    float InkLength() const { return length; }
    /// All strokes as shares of the area: x and y of each point from its lower left corner, 0 to 65534, and
    /// 65535 twice after each stroke.
    std::vector<uint16_t> Encode() const;

private:
    void OnCreated() override;
    void Draw(PointerEvent& event, bool begins);
    void Fill(GraphicMesh& mesh) override;

    std::vector<std::vector<Vec2>> strokes;
    int points = 0;
    float length = 0;
    bool penDown = false;
};
