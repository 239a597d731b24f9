#pragma once
#include "engine/graphics/RenderTexture.h"
#include "engine/maths/Bounds.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <optional>

namespace engine {

enum class CameraUse : uint8_t {
    Game,   ///< what the player sees, with all effects
    Preview ///< a view of something small, without effects
};

/// An eye of the scene, looking along its object's forward axis. Enabled cameras draw every frame, lower
/// orders first.
class Camera final : public Component {
    COMPONENT(Camera);

public:
    float fieldOfView = 60; ///< degrees, from bottom to top
    float nearPlane = 0.1f;
    float farPlane = 60000;
    std::optional<float> orthographicHeight; ///< metres from bottom to top: then it sees without perspective
    std::optional<float> fixedAspect;        ///< else that of its picture

    int order = 0;
    CameraUse use = CameraUse::Game;
    bool main = false;     ///< the one that `Main` finds
    uint32_t layers = ~0u; ///< draws objects on these
    bool sky = true;
    Colour background{0, 0, 0, 1}; ///< where there is no sky
    bool shadows = true;
    std::shared_ptr<RenderTexture> target; ///< none: the window

    /// The first enabled main camera; none without one.
    static Camera* Main();

    /// Draws into its target in this frame although it is disabled.
    void RenderOnce();
    /// Keeps the main camera from drawing in this frame, as something else fills its picture; also one whose
    /// scene begins only later in the frame. It stays enabled: others look through it.
    static void RestMain();
    bool Rests() const;

    IVec2 PixelSize() const;
    float Aspect() const;

    // Points on the picture: (0, 0) is the lower left corner, (1, 1) the upper right; z is the distance along
    // the view.
    Vec3 WorldToView(DVec3 point) const;
    /// The same in pixels.
    Vec3 WorldToScreen(DVec3 point) const;
    DVec3 ViewToWorld(Vec3 point) const;
    struct Ray {
        DVec3 origin;
        Vec3 direction;
    };
    Ray RayThrough(Vec2 viewPoint) const;
    Ray RayThroughPixel(Vec2 pixel) const { return RayThrough(pixel / Vec2(PixelSize())); }

    /// Six planes (normal, distance) relative to the camera's position; inside where dot(normal, p) +
    /// distance > 0.
    std::array<Vec4, 6> Planes() const;
    bool Sees(const Bounds& worldBounds) const;

    /// From points relative to the camera's position to its own axes, and on to the picture with reversed
    /// depth.
    Mat4 ViewMatrix() const;
    Mat4 ProjectionMatrix() const;

    /// For the back end: the cameras asked to render once since the last call.
    static std::vector<Camera*> TakeAsked();
};

} // namespace engine
