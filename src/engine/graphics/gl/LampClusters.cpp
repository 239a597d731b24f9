#include "engine/graphics/gl/LampClusters.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <bit>

namespace engine {
namespace {

constexpr float NearestSlice = 0.5f, FarthestSlice = 2000; // metres

struct Found {
    const Light* light;
    Vec3 position;
    float importance;
};

LampData DataOf(const Light& light, Vec3 position) {
    LampData data;
    data.position = Vec4(position, 1 / (light.range * light.range));
    data.direction = Vec4(light.Object().ForwardAxis(), std::bit_cast<float>(light.mask));
    data.colour = light.colour.Linear() * light.intensity;
    data.cone = Vec4(0, 1, 0, 0);
    data.shadow = Vec4(-1, 0, 0, light.besideEye ? 1 : 0);
    if (light.kind == Light::Kind::Spot) {
        float outer = std::cos(std::min(light.angle, 179.0f) * DegreesToRadians / 2);
        float inner = std::cos(std::min(light.innerAngle, light.angle * 0.99f) * DegreesToRadians / 2);
        data.cone.x = 1 / std::max(inner - outer, 1e-4f);
        data.cone.y = -outer * data.cone.x;
    }
    return data;
}

} // namespace

void LampClusters::Gather(const Camera& camera) {
    lamps.clear(), inCells.clear(), shadows.clear();
    worn = {};
    cells.assign(Across * High * Deep, glm::uvec2(0));
    depthScale = float(Deep) / std::log2(FarthestSlice / NearestSlice);
    depthOffset = -std::log2(NearestSlice) * depthScale;

    std::vector<Found> found;
    DVec3 eye = camera.Object().ExactPosition();
    auto planes = camera.Planes();
    ForEachRunning<Light>([&](Light& light) {
        if (light.kind == Light::Kind::Sun || light.intensity <= 0 || light.range <= 0) return;
        Vec3 position(light.Object().ExactPosition() - eye);
        bool seen = std::all_of(planes.begin(), planes.end(),
                                [&](Vec4 p) { return Dot(Vec3(p), position) + p.w > -light.range; });
        if (seen && light.besideEye && CurrentGraphicsSettings().simple && worn.colour == Vec4(0))
            worn = DataOf(light, position);
        else if (seen)
            found.push_back(
                {&light, position, light.intensity * light.range / std::max(Length(position), 1.0f)});
    });
    std::sort(found.begin(), found.end(),
              [](const Found& a, const Found& b) { return a.importance > b.importance; });
    found.resize(std::min(found.size(), size_t(std::max(CurrentGraphicsSettings().mostLamps, 0))));

    std::vector<Ball> balls;
    Quat toView = Inverse(camera.Object().Rotation());
    for (const Found& lamp : found) {
        lamps.push_back(DataOf(*lamp.light, lamp.position));
        if (lamp.light->shadows != LightShadows::Off && camera.shadows && !CurrentGraphicsSettings().simple)
            AddShadow(*lamp.light, lamp.position, lamps.back());
        Ball ball{toView * lamp.position, lamp.light->range};
        if (lamp.light->kind == Light::Kind::Spot &&
            lamp.light->angle < 90) { // the ball round its cone is smaller
            float along =
                lamp.light->range / (2 * std::pow(std::cos(lamp.light->angle * DegreesToRadians / 2), 2.0f));
            ball = {toView * (lamp.position + Vec3(lamps.back().direction) * along), along};
        }
        balls.push_back(ball);
    }
    if (!lamps.empty()) Sort(camera, balls);
}

void LampClusters::AddShadow(const Light& light, Vec3 position, LampData& data) {
    if (light.kind != Light::Kind::Spot) NOT_BUILT_YET("shadows of lamps that shine to all sides");
    if (light.kind != Light::Kind::Spot || shadows.size() == MostShadows) return;
    float spread = std::tan(std::min(light.angle, 150.0f) * DegreesToRadians / 2);
    Mat3 axes = glm::transpose(glm::mat3_cast(light.Object().Rotation())); // its columns become rows
    auto row = [&](int axis, float scale) {
        Vec3 direction(axes[0][axis], axes[1][axis], axes[2][axis]);
        return Vec4(direction * scale, -Dot(direction, position) * scale);
    };
    Vec4 x = row(0, 1 / spread), y = row(1, 1 / spread), w = row(2, 1), z(0, 0, 0, light.shadowNear);
    Shadow shadow;
    shadow.toClip = glm::transpose(Mat4(x, y, z, w));
    shadow.toShadow = glm::transpose(Mat4((x + w) * 0.5f, (y + w) * 0.5f, z, w));
    shadow.volume = {
        {w + x, w - x, w + y, w - y, w - Vec4(0, 0, 0, light.shadowNear), Vec4(0, 0, 0, light.range) - w},
        6,
        light.casterMask};
    data.shadow = Vec4(float(shadows.size()), light.shadowStrength,
                       2 * spread / float(CurrentGraphicsSettings().lampShadowAtlas / 2), data.shadow.w);
    shadows.push_back(shadow);
}

void LampClusters::Sort(const Camera& camera, const std::vector<Ball>& balls) {
    Mat4 projection = camera.ProjectionMatrix();
    struct Box {
        uint32_t low[3], high[3]; // both belong to it
    };
    std::vector<Box> boxes;
    for (const Ball& ball : balls) {
        float nearest = std::max(ball.centre.z - ball.radius, 1e-3f),
              farthest = std::max(ball.centre.z + ball.radius, nearest);
        auto slice = [&](float depth) {
            return uint32_t(std::clamp(std::log2(depth) * depthScale + depthOffset, 0.0f, float(Deep - 1)));
        };
        Box box{{0, 0, slice(nearest)}, {0, 0, slice(farthest)}};
        for (int axis = 0; axis < 2; axis++) {
            // The outermost place of a ball on the picture lies between its nearest and farthest depth.
            float scale = projection[axis][axis], low = ball.centre[axis] - ball.radius,
                  high = ball.centre[axis] + ball.radius;
            if (!camera.orthographicHeight) {
                low = std::min(low / nearest, low / farthest),
                high = std::max(high / nearest, high / farthest);
            }
            float cellCount = float(axis == 0 ? Across : High);
            auto cell = [&](float at) {
                return uint32_t(std::clamp((at * scale * 0.5f + 0.5f) * cellCount, 0.0f, cellCount - 1));
            };
            box.low[axis] = cell(low), box.high[axis] = cell(high);
        }
        boxes.push_back(box);
    }
    auto forEachCell = [&](auto&& body) {
        for (uint32_t lamp = 0; lamp < boxes.size(); lamp++) {
            const Box& box = boxes[lamp];
            for (uint32_t z = box.low[2]; z <= box.high[2]; z++) {
                for (uint32_t y = box.low[1]; y <= box.high[1]; y++) {
                    for (uint32_t x = box.low[0]; x <= box.high[0]; x++)
                        body(cells[(z * High + y) * Across + x], lamp);
                }
            }
        }
    };
    forEachCell([](glm::uvec2& cell, uint32_t) { cell.y++; });
    uint32_t end = 0;
    for (glm::uvec2& cell : cells) {
        cell.x = end;
        end += cell.y;
        cell.y = 0;
    }
    inCells.resize(end);
    forEachCell([&](glm::uvec2& cell, uint32_t lamp) { inCells[cell.x + cell.y++] = lamp; });
}

} // namespace engine
