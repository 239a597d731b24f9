#pragma once
#include "engine/graphics/RenderTexture.h"
#include "engine/maths/Bounds.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <optional>

namespace engine {

enum class CameraUse : uint8_t {
    Game,   ///< what the player sees, with all effects
    Preview ///< other pictures, such as a map, at full resolution and with fewer effects
};

/// Draws the scene as seen from its object, along the forward axis. Enabled cameras draw in each frame,
/// unless they rest (`RestMain`): those with a `target` first, and then by their `order`.
class Camera final : public Component {
    COMPONENT(Camera);

public:
    float fieldOfView = 60; ///< degrees, from bottom to top
    float nearPlane = 0.1f;
    float farPlane = 60000;
    /// If set, the view has no perspective, and is this many metres high.
    std::optional<float> orthographicHeight;
    std::optional<float> fixedAspect; ///< width / height; if not set, that of the picture

    int order = 0;
    CameraUse use = CameraUse::Game;
    bool main = false;     ///< whether `Main` finds it
    uint32_t layers = ~0u; ///< bits of the layers whose objects it draws
    bool sky = true;
    Colour background{0, 0, 0, 1}; ///< where there is no sky
    bool shadows = true;
    std::shared_ptr<RenderTexture> target; ///< none: the window

    /// Returns the first enabled camera whose `main` is set, or null.
    static Camera* Main();

    /// Draws into its target in this frame although it is disabled.
    void RenderOnce();
    /// Keeps main cameras from drawing in this frame, because something else covers the picture. This
    /// includes a main camera that is only created later in the frame. They stay enabled, so `Main` still
    /// finds them.
    static void RestMain();
    bool Rests() const;

    IVec2 PixelSize() const;
    float Aspect() const;

    // Points on the picture: (0, 0) is the lower left corner, (1, 1) the upper right; z is the distance along
    // the view in metres.
    Vec3 WorldToView(DVec3 point) const;
    /// The same, but x and y are in pixels.
    Vec3 WorldToScreen(DVec3 point) const;
    DVec3 ViewToWorld(Vec3 point) const;
    struct Ray {
        DVec3 origin;
        Vec3 direction;
    };
    Ray RayThrough(Vec2 viewPoint) const;
    Ray RayThroughPixel(Vec2 pixel) const { return RayThrough(pixel / Vec2(PixelSize())); }

    /// The six planes that bound the view, as (normal, distance). A point p, relative to the camera's
    /// position, is in view where dot(normal, p) + distance > 0 for all of them.
    std::array<Vec4, 6> Planes() const;
    bool Sees(const Bounds& worldBounds) const;

    /// Turns points that are relative to the camera's position to the camera's own axes.
    Mat4 ViewMatrix() const;
    /// Takes points on the camera's own axes to clip space. Depth is reversed: 1 is near, 0 is far.
    Mat4 ProjectionMatrix() const;

    /// For the back end: the cameras for which `RenderOnce` was called since the last call.
    static std::vector<Camera*> TakeAsked();
};

} // namespace engine
