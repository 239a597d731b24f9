#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/MeshRenderer.h"

#include <optional>

class VaelWorld;

/// The moon in the hand: a globe, a camera before it, and how one leads to the other. It turns, and the
/// camera comes nearer. Directions are the world's, from its centre; places on the screen are pixels from the
/// lower left corner.
class MapView {
public:
    static constexpr float FieldOfView = 28;
    static constexpr float NearZoom = 1.5f, FarZoom = 8; ///< the camera's way to the moon's middle, in radii
    static constexpr float StartZoom = 6.2f;

    ~MapView();

    /// Turned towards a place, and coming nearer.
    void Open(VaelWorld& world, Vec3 towards);
    void Show(bool on); ///< it fills the window

    // Steering
    void Turn(Vec2 degrees); ///< its near side, to the right and up
    void Zoom(float factor); ///< below 1 nearer
    void FocusOn(Vec3 direction);
    void Step(float seconds);
    float Degrees() const;       ///< of the moon that the window's height shows
    float DegreesAPixel() const; ///< for drags: from afar a little more than lies under the pointer
    float Radius() const;        ///< of the drawn moon, as a share of half the window's height
    float Zoom() const { return zoom; }

    // Places
    /// Where the ground in a direction is seen; none on the far side.
    std::optional<Vec2> ScreenOf(Vec3 direction) const;
    /// Where a direction is seen, also through the moon.
    std::optional<Vec2> Projected(Vec3 direction) const;
    /// Which way a thing on the ground faces on the screen, in degrees counter-clockwise from up.
    float TurnOf(Vec3 direction, Vec3 ahead) const;
    /// What lies under a point of the screen; none beside the moon.
    std::optional<Vec3> Pick(Vec2 pixel) const;
    /// North in the middle of the view, as a way on the screen of length 1; none where it leads away.
    std::optional<Vec2> North() const;
    /// Draws a line round a section, or none for −1.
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
    float turned = 1; ///< how far it is on its way to where it was told to look
    int outlined = -1;
};
