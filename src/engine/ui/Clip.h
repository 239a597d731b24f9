#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

/// Hides what lies below this element and outside of its rectangle, from the eye and from the pointer. With a radius, the
/// corners are round; a large one makes a pill.
class Clip final : public Component {
    COMPONENT(Clip);

public:
    float Radius() const { return radius; }
    void SetRadius(float units);

private:
    void OnEnabled() override;
    void OnDisabled() override;

    float radius = 0;
};

} // namespace engine
