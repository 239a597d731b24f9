#pragma once
#include "engine/scene/SceneObject.h"
#include "rules/records/Ids.h"

/// Marks an object as part of a structure. It sits on the object with the colliders, or on one of its
/// parents. A joint between walls counts as part of the first of these walls, a robot as part of its dock.
class StructureMark final : public engine::Component {
    COMPONENT(StructureMark);
    explicit StructureMark(StructureId id) : id(id) {}
    const StructureId id;

    /// Returns the structure that an object belongs to, or none.
    static StructureId Of(const engine::SceneObject& object) {
        const StructureMark* mark = object.InParents<StructureMark>();
        return mark ? mark->id : StructureId();
    }
};
