#include "engine/ui/Element.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"

namespace engine {

Element& Element::Create(std::string name, SceneObject* parent) {
    return SceneObject::Create(std::move(name), parent).Add<Element>();
}

// Placement

void Element::Change(const Placement& to) {
    if (place == to) return;
    place = to;
    MarkChanged();
}

void Element::SetPlace(const Placement& placement) { Change(placement); }

void Element::SetAnchors(Vec2 low, Vec2 high) {
    Placement to = place;
    to.lowAnchor = low;
    to.highAnchor = high;
    Change(to);
}

void Element::SetPivot(Vec2 pivot) {
    Placement to = place;
    to.pivot = pivot;
    Change(to);
}

void Element::SetPosition(Vec2 position) {
    Placement to = place;
    to.position = position;
    Change(to);
}

void Element::SetSize(Vec2 size) {
    Placement to = place;
    to.size = size;
    Change(to);
}

void Element::SetScale(Vec2 scale) {
    Placement to = place;
    to.scale = scale;
    Change(to);
}

void Element::SetTurn(float degrees) {
    Placement to = place;
    to.turn = degrees;
    Change(to);
}

void Element::SetOffsets(Vec2 low, Vec2 high) {
    Placement to = place;
    to.size = high - low;
    to.position = low + to.size * to.pivot;
    Change(to);
}

void Element::Stretch(float inset) {
    Placement to = place;
    to.lowAnchor = Vec2(0);
    to.highAnchor = Vec2(1);
    to.size = Vec2(-2 * inset);
    to.position = Vec2(inset) + to.size * to.pivot;
    Change(to);
}

void Element::SetTopLeft(float x, float y, float width, float height) {
    Placement to = place;
    to.lowAnchor = to.highAnchor = to.pivot = Vec2(0, 1);
    to.position = {x, -y};
    to.size = {width, height};
    Change(to);
}

void Element::MovePivot(Vec2 pivot) {
    Placement to = place;
    Vec2 moved = (pivot - place.pivot) * RectSize();
    // The point from which `position` is measured also moves with the pivot. That movement is subtracted.
    Vec2 span = RectSize() - place.size;
    to.pivot = pivot;
    to.position += ToParent().Vector(moved) - (pivot - place.pivot) * span;
    Change(to);
}

// Place in the tree and on the canvas

Element* Element::Parent() const {
    SceneObject* above = Object().Parent();
    return above ? above->InParents<Element>() : nullptr;
}

Canvas* Element::GetCanvas() const { return Object().InParents<Canvas>(); }

void Element::MarkChanged() const {
    if (Canvas* nearest = GetCanvas()) nearest->MarkChanged();
}

Element::Frame Element::FrameUnder(const Frame& parent) const {
    Frame frame;
    Vec2 span = parent.size * (place.highAnchor - place.lowAnchor);
    frame.size = span + place.size;
    frame.pivot = place.pivot;
    Vec2 anchor = parent.size * (place.lowAnchor - parent.pivot) + span * place.pivot;
    float angle = place.turn * DegreesToRadians;
    Vec2 along = place.turn == 0 ? Vec2(1, 0) : Vec2(std::cos(angle), std::sin(angle));
    frame.toCanvas = parent.toCanvas * Affine{along * place.scale.x, Vec2(-along.y, along.x) * place.scale.y,
                                              anchor + place.position};
    return frame;
}

Element::Frame Element::GetFrame() const {
    Element* above = canvas && canvas->IsRoot() ? nullptr : Parent();
    if (above) return FrameUnder(above->GetFrame());
    Frame frame;
    frame.size = canvas && canvas->CoversScreen() ? Canvas::ScreenSize() / canvas->ScaleFactor() : place.size;
    frame.pivot = place.pivot;
    frame.toCanvas.origin = frame.size * frame.pivot;
    return frame;
}

Vec2 Element::RectSize() const {
    Element* above = canvas && canvas->IsRoot() ? nullptr : Parent();
    return above ? above->RectSize() * (place.highAnchor - place.lowAnchor) + place.size : GetFrame().size;
}

engine::Rect Element::Rect() const {
    Vec2 size = RectSize();
    return {-place.pivot.x * size.x, -place.pivot.y * size.y, size.x, size.y};
}

Affine Element::ToCanvas() const { return GetFrame().toCanvas; }

Affine Element::ToParent() const {
    Element* above = Parent();
    return above ? above->ToCanvas().Inverse() * ToCanvas() : ToCanvas();
}

Vec2 Element::PointTo(const Element& other, Vec2 point) const {
    return other.ToCanvas().Inverse().Point(ToCanvas().Point(point));
}

Vec2 Element::FromScreen(Vec2 pixel) const {
    Canvas* nearest = GetCanvas();
    return ToCanvas().Inverse().Point(nearest ? nearest->Root().FromScreen(pixel) : pixel);
}

Vec2 Element::ToScreen(Vec2 point) const {
    Canvas* nearest = GetCanvas();
    Vec2 onCanvas = ToCanvas().Point(point);
    return nearest ? nearest->Root().ToScreen(onCanvas) : onCanvas;
}

bool Element::ContainsScreenPoint(Vec2 pixel) const { return Rect().Contains(FromScreen(pixel)); }

} // namespace engine
