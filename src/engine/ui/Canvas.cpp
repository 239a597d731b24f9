#include "engine/ui/Canvas.h"
#include "engine/graphics/Camera.h"
#include "engine/platform/Window.h"
#include "engine/ui/CanvasBuilder.h"
#include "engine/ui/Stack.h"

#include <algorithm>

namespace engine {

Canvas::Canvas() : element(&Object().GetOrAdd<Element>()) { element->canvas = this; }

void Canvas::OnEnabled() {
    changed = true;
    MarkAbove();
}
void Canvas::MarkAbove() {
    if (Canvas* above = Above()) above->changed = true;
}

Canvas* Canvas::Above() const {
    SceneObject* parent = Object().Parent();
    return parent ? parent->InParents<Canvas>() : nullptr;
}

Canvas& Canvas::Root() {
    Canvas* above = Above();
    return above ? above->Root() : *this;
}
const Canvas& Canvas::Root() const { return const_cast<Canvas*>(this)->Root(); }

void Canvas::SetReference(Vec2 size, float weight) {
    if (reference == size && match == weight) return;
    reference = size;
    match = weight;
    changed = true;
}

void Canvas::SetInWorld(bool on) {
    if (inWorld == on) return;
    inWorld = on;
    changed = true;
}

Vec2 Canvas::ScreenSize() { return Vec2(Window::Size()); }

float Canvas::ScaleFactor() const {
    const Canvas& root = Root();
    if (root.inWorld || !root.reference) return 1;
    Vec2 ratio = ScreenSize() / *root.reference;
    return std::pow(ratio.x, 1 - root.match) * std::pow(ratio.y, root.match);
}

// Returns the matrix from canvas units to the world. The element's pivot lies at the object's position.
DMat4 Canvas::ToWorld() const {
    Vec2 pivot = element->Place().pivot * element->Place().size;
    const SceneObject::WorldPose& pose = Object().World();
    glm::dmat3 basis(pose.basis);
    DMat4 matrix(basis);
    matrix[3] = DVec4(pose.position - basis * DVec3(pivot, 0), 1);
    return matrix;
}

Vec2 Canvas::FromScreen(Vec2 pixel) const {
    if (!inWorld) return pixel / ScaleFactor();
    Camera* camera = Camera::Main();
    if (!camera) return Vec2(-1e9f);
    Camera::Ray ray = camera->RayThroughPixel(pixel);
    DMat4 toCanvas = glm::inverse(ToWorld());
    DVec3 from(toCanvas * DVec4(ray.origin, 1)), along(toCanvas * DVec4(DVec3(ray.direction), 0));
    double distance = along.z == 0 ? -1 : -from.z / along.z;
    return distance < 0 ? Vec2(-1e9f) : Vec2(from + along * distance);
}

Vec2 Canvas::ToScreen(Vec2 point) const {
    if (!inWorld) return point * ScaleFactor();
    Camera* camera = Camera::Main();
    return camera ? Vec2(camera->WorldToScreen(DVec3(ToWorld() * DVec4(point, 0, 1)))) : Vec2(-1e9f);
}

Event<>& Canvas::BeforeDrawing() {
    static auto* event = new Event<>;
    return *event;
}

void Canvas::UpdateLayouts() {
    // Inner stacks are arranged first, as the outer ones need their height.
    auto stacks = FindAll<Stack>();
    auto depth = [](Stack* stack) {
        int levels = 0;
        for (SceneObject* object = &stack->Object(); object; object = object->Parent()) levels++;
        return levels;
    };
    std::stable_sort(stacks.begin(), stacks.end(), [&](Stack* a, Stack* b) { return depth(a) > depth(b); });
    for (Stack* stack : stacks) stack->Arrange();
}

void Canvas::DrawNow() {
    UpdateLayouts();
    CanvasBuilder::DrawNow(Root());
}

} // namespace engine
