#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/ui/Graphic.h"

#include <vector>

namespace engine {
struct PointerEvent;
}

/// An area on which the player writes with the pointer, or code with `Pen`. `SetColour` sets the ink's
/// colour.
class VaelUiInk final : public Graphic {
    COMPONENT(VaelUiInk, Graphic);

public:
    static constexpr int MaxPoints = 4000; ///< the most points that all strokes may have together

    float width = 3.4f;  ///< of the strokes, in units
    bool locked = false; ///< while true, the pen doesn't draw
    Event<> Changed;     ///< raised when ink is added or erased

    /// Moves the pen to a point in the element's space, and draws while `down` is true. Each time the pen is
    /// put down, a new stroke begins.
    void Pen(Vec2 point, bool down);
    void Clear();

    /// The length of all strokes together, in units.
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
