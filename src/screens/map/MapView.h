#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/MeshRenderer.h"

#include <optional>

class VaelWorld;

/// The moon on the map: a globe, a camera in front of it, and the conversions between them. The globe can be
/// turned and the camera moved closer. Directions are the world's, from its centre; screen positions are
/// pixels from the lower left corner.
class MapView {
public:
    static constexpr float FieldOfView = 28;
    static constexpr float NearZoom = 1.5f, FarZoom = 8; ///< radii from the moon's middle
    static constexpr float StartZoom = 6.2f;

    ~MapView();

    /// Opens turned towards a place, with the camera moving closer.
    void Open(VaelWorld& world, Vec3 towards);
    void Show(bool on); ///< whether it fills the window

    // Steering
    void Turn(Vec2 degrees); ///< moves the near side to the right and up
    void Zoom(float factor); ///< below 1 moves nearer
    void FocusOn(Vec3 direction);
    void Step(float seconds);
    float Degrees() const;       ///< how much of the moon fits into the window's height
    float DegreesAPixel() const; ///< for drags: from afar, a little more than the pointer moves
    float Radius() const;        ///< of the moon as drawn, as a share of half the window's height
    float Zoom() const { return zoom; }

    // Positions
    /// Where the ground in this direction is on the screen; none on the far side.
    std::optional<Vec2> ScreenOf(Vec3 direction) const;
    /// Where a direction is on the screen, even if the moon is in front of it.
    std::optional<Vec2> Projected(Vec3 direction) const;
    /// Which way a thing on the ground faces on the screen, in degrees counter-clockwise from up.
    float TurnOf(Vec3 direction, Vec3 ahead) const;
    /// The ground at a point of the screen; none beside the moon.
    std::optional<Vec3> Pick(Vec2 pixel) const;
    /// The direction of north on the screen in the middle of the view, with length 1; none if north points
    /// away from the viewer.
    std::optional<Vec2> North() const;
    /// Draws a line round a section; −1 removes it.
    void Outline(int region);

private:
    void MakeStage();
    Vec3 OnGlobe(Vec3 direction) const; ///< the ground there, in the globe's own space
    static Quat Facing(Vec3 direction);

    Ref<VaelWorld> world;
    Ref<SceneObject> stage, globe;
    Ref<MeshRenderer> moon;
    Ref<LineRenderer> outline;
    Ref<Camera> camera;

    Quat orientation{1, 0, 0, 0}, from{1, 0, 0, 0}, to{1, 0, 0, 0};
    float zoom = StartZoom, wantedZoom = StartZoom;
    float turned = 1; ///< progress of a turn towards a place, 0 to 1
    int outlined = -1;
};
