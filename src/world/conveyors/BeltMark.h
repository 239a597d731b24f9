#pragma once
#include "engine/scene/SceneObject.h"
#include "rules/records/Ids.h"

/// Says which belt an object stands for, at or above its colliders.
class BeltMark final : public engine::Component {
    COMPONENT(BeltMark);
    explicit BeltMark(BeltId id) : id(id) {}
    const BeltId id;

    /// None for what is no part of a belt.
    static BeltId Of(const engine::SceneObject& object) {
        const BeltMark* mark = object.InParents<BeltMark>();
        return mark ? mark->id : BeltId();
    }
};
