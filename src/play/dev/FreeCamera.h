#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// Flies about the moon in scenes without a player. W A S D move, Space and Ctrl rise and sink, Shift is ten
/// times as fast, the mouse looks about. The digits go to set places: 1 on the ground, 2 at 10 m, 3 at 100 m,
/// 4 at 1 km, 5 in orbit.
class FreeCamera final : public Component {
    COMPONENT(FreeCamera);

public:
    /// Moves the camera to a height above the ground, in a direction from the moon's centre, and lets it look
    /// level.
    void Fly(Vec3 direction, float metres);
    /// In degrees. `yaw` turns from +z about the place's own up; a positive `pitch` looks up.
    void LookTo(float yaw, float pitch);

    void Update();

protected:
    void OnCreated() override;

private:
    void Place();

    Vec3 direction{0, 1, 0}; ///< from the moon's centre
    Vec3 ahead{0, 0, 1};     ///< along the ground
    float height = 1.7f, pitch = 0;
};
