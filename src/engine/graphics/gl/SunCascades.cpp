#include "engine/graphics/gl/SunCascades.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <algorithm>

namespace engine {

SunCascades SunCascades::Make(const Camera& camera, Vec3 toSun, const GraphicsSettings& settings) {
    SunCascades result;
    int count = std::clamp(settings.shadowCascades, 1, 4);
    if (settings.shadowDistance <= 0) return result;

    DVec3 eye = camera.Object().ExactPosition();
    Vec3 forward = camera.Object().ForwardAxis();
    Vec3 side = Normalize(Cross(toSun, std::abs(toSun.y) < 0.9f ? Up : Right)), up = Cross(side, toSun);
    float halfHeight = camera.orthographicHeight ? 0 : std::tan(camera.fieldOfView * DegreesToRadians / 2);
    float corner = halfHeight * std::sqrt(1 + camera.Aspect() * camera.Aspect()); // half the view's diagonal at 1 m

    float from = camera.nearPlane;
    for (int i = 0; i < count; i++) {
        float share = float(i + 1) / float(count);
        // Mostly each slice some times as long as the one before, so that texels look equally large.
        float to = Lerp(settings.shadowDistance * share, 2.0f * std::pow(settings.shadowDistance / 2.0f, share), 0.85f);

        // The smallest ball round the slice: its size doesn't depend on where the camera looks.
        float centre = std::min((from + to) * 0.5f * (1 + corner * corner), to);
        float radius = std::hypot(to - centre, to * corner);
        if (camera.orthographicHeight) radius = std::hypot((to - from) / 2, *camera.orthographicHeight * std::hypot(1.0f, camera.Aspect()) / 2);
        radius = std::ceil(radius * 16) / 16;

        float texel = 2 * radius / float(settings.shadowMapSize);
        auto snapped = [&](Vec3 axis) {
            double place = Dot(DVec3(axis), eye), middle = place + double(Dot(axis, forward) * centre);
            return float(std::round(middle / double(texel)) * double(texel) - place);
        };
        Vec3 axes[] = {side / radius, up / radius, toSun / (4 * radius)};
        Vec3 offsets = {-snapped(side) / radius, -snapped(up) / radius, 0.5f - Dot(toSun, forward) * centre / (4 * radius)};

        Cascade cascade;
        Mat4 rows(Vec4(axes[0], offsets.x), Vec4(axes[1], offsets.y), Vec4(axes[2], offsets.z), Vec4(0, 0, 0, 1));
        cascade.toClip = glm::transpose(rows);
        cascade.toShadow = glm::transpose(Mat4(rows[0] * 0.5f + rows[3] * 0.5f, rows[1] * 0.5f + rows[3] * 0.5f, rows[2], rows[3]));
        cascade.texel = texel;
        auto& planes = cascade.volume.planes;
        // No plane towards the sun: a far mountain throws its shadow too.
        planes = {rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1], rows[3] - rows[1], rows[2]};
        cascade.volume.count = 5;
        result.cascades.push_back(cascade);
        from = to;
    }
    return result;
}

} // namespace engine
