#include "engine/graphics/gl/SunCascades.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <algorithm>

namespace engine {

namespace {

struct Sight {
    DVec3 eye;
    Vec3 toSun, side, up; ///< `up` is the map's, at a right angle to the sun's direction
    Vec3 level;           ///< the direction away from the ground
};

// Makes a map that covers a ball or, with `onGround` and a low sun, only the part of it near the ground. Its
// texels mostly keep their places in the world while the camera moves.
SunCascades::Cascade MapOf(const Sight& sight, Vec3 centre, float radius, int texels, bool onGround) {
    radius = std::ceil(radius * 16) / 16;
    // A low sun sees the ground from the side. So a map of what is near the ground can be low, and its texels
    // are then finer along the shadows, which are long. Things higher or lower are looked up in the next map.
    // The map's height changes in steps of 1 / 16 of its width, so that texels keep their size for a while.
    constexpr float Steps = 16;
    float high = radius, eye = Environment::Current().eyeHeight, near = 0.2f * radius + 1;
    if (onGround && std::abs(eye) < near) {
        float sine = std::abs(Dot(sight.toSun, sight.level)),
              cosine = std::sqrt(std::max(1 - sine * sine, 0.0f));
        float needed = std::ceil((sine + near / radius * cosine) * Steps) / Steps;
        if (needed < 1) {
            high = needed * radius;
            centre -= sight.level * (Dot(centre, sight.level) + eye);
        }
    }
    // Places in the map are measured from a point near the eye, not from the world's centre. Otherwise,
    // texels would jump with each small step of the sun.
    constexpr double Near = 4; // metres between such points
    DVec3 fromPlace = sight.eye - glm::round(sight.eye / Near) * Near;
    auto snapped = [&](Vec3 axis, float half) {
        double from = Dot(DVec3(axis), fromPlace), middle = from + double(Dot(axis, centre));
        double texel = 2 * double(half) / texels;
        return float(std::round(middle / texel) * texel - from);
    };
    Vec4 x(sight.side / radius, -snapped(sight.side, radius) / radius),
        y(sight.up / high, -snapped(sight.up, high) / high), w(0, 0, 0, 1);
    Vec4 z(sight.toSun / (4 * radius), 0.5f - Dot(sight.toSun, centre) / (4 * radius));
    SunCascades::Cascade cascade;
    cascade.toClip = glm::transpose(Mat4(x, y, z, w));
    cascade.toShadow = glm::transpose(Mat4((x + w) * 0.5f, (y + w) * 0.5f, z, w));
    cascade.lift = 2 * radius / float(texels);
    // There is no plane towards the sun, because even a distant mountain casts a shadow.
    cascade.volume = {{w + x, w - x, w + y, w - y, z}, 5};
    cascade.volume.smallest = 0.75f * cascade.lift;
    return cascade;
}

/// Leaves out things whose shadows miss the picture: those beyond a side of the view, if their shadows lead
/// away from it.
void CutToView(SunCascades::Cascade& cascade, const Camera& camera, Vec3 toSun) {
    constexpr float SoftEdge = 8; // texels added to the view at each side, for the soft edges of shadows
    FrameGatherer::Volume& volume = cascade.volume;
    for (Vec4 plane : camera.Planes()) {
        if (volume.count == int(volume.planes.size())) return;
        if (Dot(Vec3(plane), toSun) < 0) continue;
        plane.w += SoftEdge * cascade.lift;
        volume.planes[size_t(volume.count++)] = plane;
    }
}

} // namespace

SunCascades SunCascades::Make(const Camera& camera, Vec3 toSun, const GraphicsSettings& settings,
                              float landscape) {
    SunCascades result;
    int count = std::clamp(settings.shadowCascades, 1, 4);
    if (settings.shadowDistance <= 0) return result;

    // The maps turn with the ground in steps. Otherwise, edges of shadows would crawl while the player walks
    // round the moon.
    Vec3 forward = camera.Object().ForwardAxis(),
         level = Normalize(glm::round(Environment::Current().up * 8.0f));
    Vec3 side = Normalize(Cross(toSun, std::abs(Dot(toSun, level)) < 0.95f ? level
                                       : std::abs(toSun.y) < 0.9f          ? Up
                                                                           : Right));
    Sight sight{camera.Object().ExactPosition(), toSun, side, Cross(side, toSun), level};
    float halfHeight = camera.orthographicHeight ? 0 : std::tan(camera.fieldOfView * DegreesToRadians / 2);
    // Half the view's diagonal at a distance of 1 m.
    float corner = halfHeight * std::sqrt(1 + camera.Aspect() * camera.Aspect());

    float from = camera.nearPlane;
    for (int i = 0; i < count; i++) {
        float share = float(i + 1) / float(count);
        // Each slice is longer than the one before, so that texels look about equally large.
        float to = Lerp(settings.shadowDistance * share,
                        2.0f * std::pow(settings.shadowDistance / 2.0f, share), 0.85f);

        // The smallest ball round the slice: its size doesn't depend on where the camera looks.
        float centre = std::min((from + to) * 0.5f * (1 + corner * corner), to);
        float radius = std::hypot(to - centre, to * corner);
        if (camera.orthographicHeight)
            radius = std::hypot((to - from) / 2,
                                *camera.orthographicHeight * std::hypot(1.0f, camera.Aspect()) / 2);
        // With software rendering, all maps but the nearest are kept for several frames. They are centred on
        // the eye, as it may turn.
        if (settings.simple && i > 0) {
            centre = 0;
            radius = to;
        }
        result.cascades.push_back(MapOf(sight, forward * centre, radius, settings.shadowMapSize, true));
        from = to;
    }
    result.end = settings.shadowDistance;
    if (landscape > settings.shadowDistance) {
        result.cascades.push_back(MapOf(sight, Vec3(0), landscape, settings.shadowMapSize, false));
        result.cascades.back().volume.smallest = landscape / 200;
        // Distant ground has large faces, each a little off the round shape of the moon.
        result.cascades.back().lift *= 2.5f;
        result.end = landscape;
    }
    for (SunCascades::Cascade& cascade : result.cascades) {
        // With software rendering, things in the maps have coarse levels of detail anyway.
        if (!settings.simple || !Graphics::Software()) cascade.volume.texel = cascade.lift;
        // With `simple`, most maps are kept while the camera turns, so none is cut to the view.
        if (!settings.simple) CutToView(cascade, camera, toSun);
    }
    return result;
}

} // namespace engine
