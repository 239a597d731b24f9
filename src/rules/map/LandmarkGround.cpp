#include "rules/map/LandmarkGround.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/VaelTerrain.h"

#include <algorithm>
#include <array>

namespace {

// Degrees. Ground that slopes by `GentleSlope` or less is level enough for a flag; a site leans by `MostLean`
// at most.
constexpr float GentleSlope = 9, MostLean = 12;
// A site is only moved to a place whose ground is less uneven by more than this many metres.
constexpr float WorthMoving = 0.01f;
constexpr float StakeAway = 0.9f; // metres between the edge of a site and its stake
// Metres round a site that are kept free of dust, too, since the dust's textures are so coarse that its edge
// is blurred.
constexpr float DustAway = 1;

/// Turns `along`, a direction along the ground, about `direction`.
Vec3 TurnedAbout(Vec3 direction, Vec3 along, float degrees) {
    float angle = degrees * DegreesToRadians;
    return along * sphere::Cos(angle) + Cross(direction, along) * sphere::Sin(angle);
}

/// The direction of a place that lies `metres` away; `degrees` decide on which side.
Vec3 Aside(Vec3 direction, float degrees, float metres, float worldRadius) {
    Vec3 along = sphere::Tangent(direction);
    return Normalize(direction + TurnedAbout(direction, along, degrees) * (metres / worldRadius));
}

} // namespace

Vec3 landmark_ground::Heading(Vec3 direction, float degrees) {
    Vec3 reference = std::abs(direction.y) > 0.95f ? Forward : Up;
    return TurnedAbout(direction, Normalize(reference - direction * Dot(reference, direction)), degrees);
}

float landmark_ground::TurnOf(const VaelLandmark& landmark) {
    return float(VaelLandmarkHash::GetStableHash(landmark.id) % 3600) * 0.1f;
}

Vec3 landmark_ground::Settle(const VaelTerrain& terrain, const VaelLandmark& landmark) {
    Vec3 place = VaelLandmarks::Direction(landmark.latitude, landmark.longitude);
    return landmark.IsSite() ? LevelGround(terrain, place, landmark.radius) : GentleGround(terrain, place);
}

Vec3 landmark_ground::GentleGround(const VaelTerrain& terrain, Vec3 direction) {
    const float gentle = sphere::Cos(GentleSlope * DegreesToRadians);
    Vec3 best = direction;
    float level = Dot(direction, terrain.Normal(direction)); // the cosine of the slope
    for (int ring = 1; ring <= 3 && level < gentle; ring++) {
        for (int i = 0; i < 8 && level < gentle; i++) {
            Vec3 place =
                Aside(direction, (float(i) + float(ring) / 2) * 45, 5 * float(ring), terrain.settings.radius);
            float here = Dot(place, terrain.Normal(place));
            if (here > level) {
                best = place;
                level = here;
            }
        }
    }
    return best;
}

Vec3 landmark_ground::LevelGround(const VaelTerrain& terrain, Vec3 direction, float radius) {
    auto unevenness = [&](Vec3 place) {
        Footprint ground = FootprintPlane([&](Vec3 at) { return terrain.Point(at); }, place, radius);
        return ground.high - ground.low;
    };
    Vec3 best = direction;
    float least = unevenness(direction);
    for (int ring = 1; ring <= 6; ring++) {
        for (int i = 0; i < 12; i++) {
            Vec3 place = Aside(direction, (float(i) + float(ring) / 2) * 30, 2.5f * float(ring),
                               terrain.settings.radius);
            float here = unevenness(place);
            if (here < least - WorthMoving) {
                best = place;
                least = here;
            }
        }
    }
    return best;
}

landmark_ground::Footprint landmark_ground::FootprintPlane(FunctionRef<Vec3(Vec3)> ground, Vec3 direction,
                                                           float radius) {
    constexpr int Round = 12;
    Vec3 d = Normalize(direction), centre = ground(d), sum(0);
    std::array<Vec3, 2 * Round> points;
    for (int ring = 0; ring < 2; ring++) {
        float metres = std::max(radius, 0.5f) * (ring ? 1.0f : 0.5f);
        Vec3* at = &points[size_t(ring * Round)];
        for (int i = 0; i < Round; i++) at[i] = ground(centre + Heading(d, float(i) * 30) * metres);
        for (int i = 0; i < Round; i++) sum += Cross(at[i] - centre, at[(i + 1) % Round] - centre);
    }
    Vec3 up = LengthSquared(sum) > 1e-12f ? Normalize(sum) : d;
    if (Dot(up, d) < 0) up = -up;
    const float lean = MostLean * DegreesToRadians;
    if (Dot(up, d) < sphere::Cos(lean)) up = sphere::Travel(d, Normalize(up - d * Dot(up, d)), lean);

    Footprint found{centre, up};
    for (Vec3 point : points) {
        float height = Dot(point - centre, up);
        found.low = std::min(found.low, height);
        found.high = std::max(found.high, height);
    }
    return found;
}

Vec3 landmark_ground::StakeDirection(const VaelLandmark& site, Vec3 settled, float worldRadius) {
    float degrees = float(VaelLandmarkHash::GetStableHash(site.id) % 360);
    return Normalize(settled + Heading(settled, degrees) * ((site.radius + StakeAway) / worldRadius));
}

std::vector<Vec3> landmark_ground::Outline(const VaelLandmark& site, Vec3 settled, float worldRadius) {
    constexpr int Corners = 10;
    std::vector<Vec3> outline;
    for (int i = 0; i < Corners; i++) {
        Vec3 way = Heading(settled, 360 * float(i) / Corners);
        outline.push_back(Normalize(settled + way * ((site.radius + DustAway) / worldRadius)));
    }
    return outline;
}

float landmark_ground::KeepClear(const VaelLandmark& landmark) {
    return landmark.IsSite() ? std::max(landmark.radius + SiteKeepClear, FlagKeepClear) : FlagKeepClear;
}
