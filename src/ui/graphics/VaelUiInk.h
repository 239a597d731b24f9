#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/ui/Graphic.h"

#include <vector>

namespace engine {
struct PointerEvent;
}

/// A field on which a player writes by hand, with the pointer or led by `Pen`. Its colour is the ink's.
class VaelUiInk final : public Graphic {
    COMPONENT(VaelUiInk, Graphic);

public:
    static constexpr int MaxPoints = 4000; ///< then the pen is empty

    float width = 3.4f;  ///< of the strokes
    bool locked = false; ///< takes no more ink
    Event<> Changed;     ///< there is more ink, or none any more

    /// Leads the pen to a point of the element's space, drawing while it is down. Each time it is put down a
    /// stroke begins.
    void Pen(Vec2 point, bool down);
    void Clear();

    /// Of all strokes together.
    float InkLength() const { return length; }
    /// All strokes as shares of the field: x and y of each point from its lower left corner, 0 to 65534, and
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
