#pragma once
#include "engine/physics/Collider.h"

namespace engine {

/// A box along its object's axes.
class BoxCollider final : public Collider {
    COMPONENT(BoxCollider, Collider);

public:
    BoxCollider(Vec3 centre = Vec3(0), Vec3 size = Vec3(1)) : centre(centre), size(size) {}

    Vec3 Centre() const { return centre; }
    Vec3 Size() const { return size; }
    void SetBox(Vec3 newCentre, Vec3 newSize);

protected:
    Form MakeForm(Vec3 scale) const override;

private:
    Vec3 centre, size;
};

} // namespace engine
