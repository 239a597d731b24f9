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
    std::vector<Vec2> outline; ///< of the floor, x and z in the building's space
    // Metres
    float wallInset = 1.1f; ///< from the outline, where the inside begins fully
    float fade = 0.8f;      ///< before that, in which it begins
    float ceilingY = 8.45f;
    float wellRadius = 3.2f, wellTopY = 12.6f; ///< of the taller middle
    /// The corners of its windows and doors, in the building's space.
    std::vector<std::array<Vec3, 4>> openings;
    /// While the camera is inside, corners and what stands on the floor are shaded.
    bool contactShading = true;

    /// 0 outside, 1 well inside, for a point in the world.
    float Weight(DVec3 point) const;
    /// Whether a point is above the floor, or at most `margin` metres outside of it.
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
