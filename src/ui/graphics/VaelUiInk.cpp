#include "ui/graphics/VaelUiInk.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ElementEvents.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {
constexpr float BetweenPoints = 1.5f; // least distance between a stroke's points, in units
constexpr uint16_t Last = 65534, StrokeEnd = 65535;
} // namespace

void VaelUiInk::OnCreated() {
    auto& events = Object().GetOrAdd<ElementEvents>();
    events.Pressed.Add([this](PointerEvent& event) { Draw(event, true); });
    events.Dragged.Add([this](PointerEvent& event) { Draw(event, false); });
    events.DragReady.Add([](PointerEvent& event) { event.dragThreshold = false; });
}

void VaelUiInk::Draw(PointerEvent& event, bool begins) {
    if (event.button != PointerButton::Left) return;
    if (begins) penDown = false;
    Pen(GetElement().FromScreen(event.position), true);
}

void VaelUiInk::Pen(Vec2 point, bool down) {
    bool draws = down && !locked && points < MaxPoints;
    if (!std::exchange(penDown, draws) && draws) strokes.emplace_back();
    if (!draws) return;
    engine::Rect field = Rect();
    point = glm::clamp(point, Vec2(field.x, field.y), Vec2(field.Right(), field.Top()));
    std::vector<Vec2>& stroke = strokes.back();
    if (!stroke.empty()) {
        float step = Distance(stroke.back(), point);
        if (step < BetweenPoints) return;
        length += step;
    }
    stroke.push_back(point);
    points++;
    Redraw();
    Changed();
}

void VaelUiInk::Clear() {
    strokes.clear();
    points = 0;
    length = 0;
    penDown = false;
    Redraw();
    Changed();
}

std::vector<uint16_t> VaelUiInk::Encode() const {
    engine::Rect field = Rect();
    auto share = [](double from, double size, double at) {
        return uint16_t(RoundHalfEven(Clamp01((at - from) / std::max(size, 1.0)) * Last));
    };
    std::vector<uint16_t> values;
    for (const std::vector<Vec2>& stroke : strokes) {
        for (Vec2 point : stroke) {
            values.push_back(share(field.x, field.width, point.x));
            values.push_back(share(field.y, field.height, point.y));
        }
        values.insert(values.end(), {StrokeEnd, StrokeEnd});
    }
    return values;
}

void VaelUiInk::Fill(GraphicMesh& mesh) {
    for (const std::vector<Vec2>& stroke : strokes) {
        VaelUiDraw::Polyline(mesh, stroke, width, GetColour());
        if (stroke.size() < 2) continue; // `Polyline` has drawn a dot
        for (Vec2 end : {stroke.front(), stroke.back()}) VaelUiDraw::Disc(mesh, end, width / 2, GetColour());
    }
}
