#pragma once
#include "engine/scene/SceneObject.h"
#include "rules/records/Ids.h"

/// Marks the object of a belt. The belt's colliders are on its children.
class BeltMark final : public engine::Component {
    COMPONENT(BeltMark);
    explicit BeltMark(BeltId id) : id(id) {}
    const BeltId id;

    /// Returns the belt that an object belongs to, or none.
    static BeltId Of(const engine::SceneObject& object) {
        const BeltMark* mark = object.InParents<BeltMark>();
        return mark ? mark->id : BeltId();
    }
};
