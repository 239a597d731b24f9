#pragma once
#include "engine/scene/SceneObject.h"
#include "rules/records/Ids.h"

/// Says which structure an object stands for, at or above its colliders. A joint between walls stands for the
/// first of them.
class StructureMark final : public engine::Component {
    COMPONENT(StructureMark);
    explicit StructureMark(StructureId id) : id(id) {}
    const StructureId id;

    /// None for what is no part of a structure.
    static StructureId Of(const engine::SceneObject& object) {
        const StructureMark* mark = object.InParents<StructureMark>();
        return mark ? mark->id : StructureId();
    }
};
