#include "engine/graphics/Camera.h"
#include "engine/core/Time.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Window.h"

namespace engine {
namespace {
std::vector<Ref<Camera>>& Asked() {
    static std::vector<Ref<Camera>> asked;
    return asked;
}
} // namespace

void Camera::RenderOnce() {
    if (std::find(Asked().begin(), Asked().end(), this) == Asked().end()) Asked().push_back(this);
}

std::vector<Camera*> Camera::TakeAsked() {
    std::vector<Camera*> cameras;
    for (auto& camera : std::exchange(Asked(), {})) {
        if (camera) cameras.push_back(camera);
    }
    return cameras;
}

Camera* Camera::Main() {
    Camera* found = nullptr;
    ForEachRunning<Camera>([&](Camera& camera) {
        if (camera.main && !found) found = &camera;
    });
    return found;
}

IVec2 Camera::PixelSize() const { return target ? IVec2(target->Width(), target->Height()) : Window::Size(); }

float Camera::Aspect() const {
    IVec2 size = PixelSize();
    return fixedAspect ? *fixedAspect : float(size.x) / float(std::max(size.y, 1));
}

Mat4 Camera::ViewMatrix() const { return glm::transpose(glm::mat4_cast(Object().Rotation())); }

// Depth is 1 at the near plane and falls to 0 far away. With perspective, this matrix doesn't cut off what is
// beyond `farPlane`; `Planes` does.
Mat4 Camera::ProjectionMatrix() const {
    Mat4 m(0);
    if (orthographicHeight) {
        float depth = farPlane - nearPlane;
        m[0][0] = 2 / (*orthographicHeight * Aspect());
        m[1][1] = 2 / *orthographicHeight;
        m[2][2] = -1 / depth;
        m[3][2] = farPlane / depth;
        m[3][3] = 1;
        return m;
    }
    float f = 1 / std::tan(fieldOfView * DegreesToRadians / 2);
    m[0][0] = f / Aspect();
    m[1][1] = f;
    m[3][2] = nearPlane;
    m[2][3] = 1;
    return m;
}

Vec3 Camera::WorldToView(DVec3 point) const {
    Vec3 seen = Inverse(Object().Rotation()) * Vec3(point - Object().ExactPosition());
    Vec4 clip = ProjectionMatrix() * Vec4(seen, 1);
    float w = orthographicHeight ? 1 : std::copysign(std::max(std::abs(seen.z), 1e-6f), seen.z);
    return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, seen.z};
}

Vec3 Camera::WorldToScreen(DVec3 point) const { return WorldToView(point) * Vec3(Vec2(PixelSize()), 1); }

namespace {
// The point that is seen at `viewPoint`, 1 m along the view, on the camera's own axes.
Vec3 AtOneMetre(const Camera& camera, Vec2 viewPoint) {
    Vec2 at = viewPoint * 2.0f - 1.0f;
    float half = camera.orthographicHeight ? *camera.orthographicHeight / 2
                                           : std::tan(camera.fieldOfView * DegreesToRadians / 2);
    return {at.x * half * camera.Aspect(), at.y * half, 1};
}
} // namespace

static uint64_t mainRestsIn = 0; // the frame in which main cameras don't draw
void Camera::RestMain() { mainRestsIn = Time::Frame(); }
bool Camera::Rests() const { return main && mainRestsIn == Time::Frame(); }

DVec3 Camera::ViewToWorld(Vec3 point) const {
    Vec3 seen = AtOneMetre(*this, Vec2(point));
    seen = orthographicHeight ? Vec3(seen.x, seen.y, point.z) : seen * point.z;
    return Object().ExactPosition() + DVec3(Object().Rotation() * seen);
}

Camera::Ray Camera::RayThrough(Vec2 viewPoint) const {
    if (orthographicHeight) return {ViewToWorld(Vec3(viewPoint, 0)), Object().ForwardAxis()};
    return {Object().ExactPosition(), Object().Rotation() * Normalize(AtOneMetre(*this, viewPoint))};
}

std::array<Vec4, 6> Camera::Planes() const {
    Mat4 rows = glm::transpose(ProjectionMatrix() * ViewMatrix());
    Vec3 forward = Object().ForwardAxis();
    std::array<Vec4, 6> planes{rows[3] + rows[0], rows[3] - rows[0],         rows[3] + rows[1],
                               rows[3] - rows[1], Vec4(forward, -nearPlane), Vec4(-forward, farPlane)};
    for (Vec4& plane : planes) plane /= Length(Vec3(plane));
    return planes;
}

bool Camera::Sees(const Bounds& box) const {
    if (box.Empty()) return false;
    Vec3 centre = Vec3(DVec3(box.Centre()) - Object().ExactPosition()), extents = box.Extents();
    for (const Vec4& plane : Planes()) {
        if (Dot(Vec3(plane), centre) + Dot(glm::abs(Vec3(plane)), extents) + plane.w < 0) return false;
    }
    return true;
}

} // namespace engine
