#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/MeshRenderer.h"

#include <optional>

class VaelWorld;

/// The moon on the map: a globe, a camera in front of it, and conversions between places on the moon and on
/// the screen. The globe can be turned and the camera moved closer. Directions are the world's, from its
/// centre; screen positions are pixels from the lower left corner.
class MapView {
public:
    static constexpr float FieldOfView = 28;
    /// How near to the moon's middle, and how far from it, players can move the camera, in radii.
    static constexpr float NearZoom = 1.5f, FarZoom = 8;
    static constexpr float StartZoom = 6.2f;

    ~MapView();

    /// Prepares the view: the place `towards` is in the middle, and the camera begins to move closer.
    void Open(VaelWorld& world, Vec3 towards);
    void Show(bool on); ///< whether the moon is drawn over the whole window

    // Steering, and how large the moon appears
    void Turn(Vec2 degrees); ///< moves the near side to the right and up
    void Zoom(float factor); ///< below 1 moves nearer
    void FocusOn(Vec3 direction);
    void Step(float seconds);
    float Degrees() const; ///< the window's height in degrees of ground, at the scale of the view's middle
    /// Degrees by which the moon turns for each pixel of a drag. From afar, the ground moves farther than the
    /// pointer.
    float DegreesAPixel() const;
    float Radius() const; ///< of the moon as drawn, as a share of half the window's height
    float Zoom() const { return zoom; }

    // Positions, and the outline
    /// Where the ground in this direction is on the screen; none on the far side and close to the moon's rim.
    std::optional<Vec2> ScreenOf(Vec3 direction) const;
    /// The same, but also for places that the moon hides.
    std::optional<Vec2> Projected(Vec3 direction) const;
    /// The direction in which a thing on the ground faces on the screen, in degrees counter-clockwise from
    /// up.
    float TurnOf(Vec3 direction, Vec3 ahead) const;
    /// The direction of the ground at a point of the screen; none beside the moon.
    std::optional<Vec3> Pick(Vec2 pixel) const;
    /// The direction of north on the screen in the middle of the view, with length 1.
    std::optional<Vec2> North() const;
    /// Draws a line round a section while the camera is near enough; −1 removes it.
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
