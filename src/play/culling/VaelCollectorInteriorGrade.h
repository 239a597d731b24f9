#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <vector>

namespace engine {
class Camera;
}

/// The room inside a building, and how far inside it a point is.
class VaelCollectorInteriorGrade final : public Component {
    COMPONENT(VaelCollectorInteriorGrade);

public:
    std::vector<Vec2> outline; ///< round the room; x and z in the building's space
    // Metres
    float wallInset = 1.1f; ///< from the outline; farther in, a point is fully inside
    float fade = 0.8f;      ///< width of the strip before that, in which the weight grows from 0 to 1
    float ceilingY = 8.45f;
    float wellRadius = 3.2f, wellTopY = 12.6f; ///< radius and ceiling of the taller middle
    /// The corners of its windows and doors, in the building's space.
    std::vector<std::array<Vec3, 4>> openings;
    /// Whether corners, and the floor under objects, are darkened while the camera is inside.
    bool contactShading = true;

    /// 0 outside, 1 well inside, for a point in the world.
    float Weight(DVec3 point) const;
    /// Whether a point is inside `outline`, or outside by at most `margin` metres, seen from above. False for
    /// points more than 2 m below the building's origin.
    bool Covers(DVec3 point, float margin) const;
    /// A point's height in the building's space.
    float HeightOf(DVec3 point) const { return Local(point).y; }
    /// The highest weight that any room gives a point.
    static float Inside(DVec3 point);
    /// The enabled rooms, in the order in which they were enabled.
    static const std::vector<VaelCollectorInteriorGrade*>& All();

private:
    Vec3 Local(DVec3 point) const;
    /// Metres from the outline, negative outside.
    float Within(Vec2 at) const;
    void ShadeCorners(Camera& camera);
    void HideBehindWalls(DVec3 eye) const;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
};
