#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "rules/records/Ids.h"
#include "rules/robots/RobotSpec.h"
#include "services/crew/PlayerId.h"

#include <optional>

/// What a robot needs to know about its dock, even while no object shows the dock. Points are relative to the
/// world's centre.
struct RobotHome {
    StructureId id;
    PlayerId owner;
    const RobotSpec* spec;
    Vec3 position;
    Quat rotation;

    Vec3 Up() const { return rotation * engine::Up; }
    Vec3 Ahead() const { return rotation * Forward; }
    /// Where the robot parks.
    Vec3 DockPoint() const { return position + Up() * spec->deck; }
    /// Where it lines up before it backs into the dock.
    Vec3 ApproachPoint(float halfLength) const {
        return position + Ahead() * (halfLength + RobotSpec::Approach);
    }
    Vec2 Local(Vec3 point) const {
        Vec3 local = Inverse(rotation) * (point - position);
        return {local.x, local.z};
    }
    /// The point on the dock's hexagonal plate under a given point; none if that is beside the plate or far
    /// from it.
    std::optional<Vec3> PlateAt(Vec3 point) const {
        Vec2 at = Local(point);
        float height = spec->BaseHeightAt(at);
        if (height < 0 || Distance(point, position) > 2 * spec->apothem) return {};
        return position + rotation * Vec3(at.x, height, at.y);
    }
};
