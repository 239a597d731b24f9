#include "rules/terrain/VaelLandforms.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/LandformPlacer.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/TerrainNoise.h"

namespace {

constexpr float MareScale = 950; // metres of one lattice step of the plains' noise
// Away from the north pole and the basin, dark plains lie where the noise is below `MareLow`. They fade out
// until it is `MareWidth` higher.
constexpr float MareLow = 0.3f, MareWidth = 0.16f;
constexpr float Largest = std::numeric_limits<float>::max();

float Sixth(float x) {
    float cube = x * x * x;
    return cube * cube;
}

/// Peaks that overlap merge smoothly instead of adding up: the sixth root of the sum of their sixth powers.
float MergedHeight(float sumOfSixthPowers) {
    return sumOfSixthPowers > 0 ? float(exact::Pow(sumOfSixthPowers, 1 / 6.0)) : 0;
}

/// 1 in the middle of a band, falling to 0 at its edges.
float Band(float x, float middle, float halfWidth) { return Clamp01(1 - std::abs(x - middle) / halfWidth); }

} // namespace

VaelLandforms::VaelLandforms(const VaelSettings& settings)
    : radius(settings.radius), scale(Clamp(settings.radius / 2000, 0.35f, 2.0f)),
      relief(std::max(0.0f, settings.landformScale)), seed(settings.seed), reserved(SpawnReserve(settings)) {
    LandformPlacer(*this, settings).Place();
}

float VaelLandforms::SpawnReserve(const VaelSettings& s) {
    if (!s.spawnCraterEnabled) return s.spawnClearRadius + 100;
    return s.spawnValleyOuterWidth + 1.07f * s.spawnValleyRadius + 0.6f * s.spawnValleyPeakHeight;
}

float VaelLandforms::Sample(Vec3 p, GroundWeights& weights) const {
    weights.mare = Mare(p);
    if (relief <= 0) return 0;
    float mountains = Mountains(p, weights), basin = Basin(p, weights);
    return mountains + basin + Channels(p, weights);
}

float VaelLandforms::Height(Vec3 p) const {
    GroundWeights ignored;
    return Sample(p, ignored);
}

float VaelLandforms::Mare(Vec3 p) const {
    float noise = TerrainNoise::At(p / MareScale + provinceOffset, ProvinceSeed());
    float mare = 1 - Smoothstep((noise - MareLow) / MareWidth);
    // The straight distance to the pole is never longer than the arc along the ground. Where it is long
    // enough by itself, the arc needn't be worked out.
    float spawnEdge = 0.8f * reserved;
    if (mare > 0 && Distance(p, Vec3(0, radius, 0)) < spawnEdge + 300)
        mare *= Smoothstep((sphere::FromPole(Normalize(p)) * radius - spawnEdge) / 300);
    if (basinRadius > 0) mare = std::max(mare, 1 - Smoothstep((BasinReach(p) - 0.78f) / 0.14f));
    return mare;
}

float VaelLandforms::MountainHeight(Vec3 p) const {
    float sum = 0;
    for (int i : peakIndex.At(p)) {
        const Peak& peak = peaks[size_t(i)];
        float reach = Distance(p, peak.center) / peak.radius;
        if (reach >= 1) continue;
        float rest = 1 - reach * reach;
        sum += Sixth(peak.height * rest * rest * rest);
    }
    return MergedHeight(sum);
}

bool VaelLandforms::Clear(Vec3 centre, float craterRadius) const {
    if (basinRadius > 0 && Distance(centre, basinCenter) < 1.85f * basinRadius + craterRadius) return false;
    for (const Peak& peak : peaks)
        if (Distance(centre, peak.center) < 0.95f * peak.radius + craterRadius) return false;
    return true;
}

float VaelLandforms::BasinReach(Vec3 position) const {
    return basinRadius > 0 ? Distance(position, basinCenter) / basinRadius : Largest;
}

float VaelLandforms::Mountains(Vec3 p, GroundWeights& weights) const {
    float sum = 0;
    for (int i : peakIndex.At(p)) {
        const Peak& peak = peaks[size_t(i)];
        float distance = Distance(p, peak.center);
        if (distance >= 1.16f * peak.radius) continue;

        Vec3 place = p / (0.42f * peak.radius) + peak.phase;
        float outline = TerrainNoise::At(place, seed + 303);
        float reach = distance / peak.radius * (1 + (outline - 0.5f) * 0.26f);
        if (reach >= 1) continue;

        float ridged = 1 - std::abs(2 * TerrainNoise::At(1.1f * place + 3.7f, seed + 311) - 1);
        float rest = 1 - reach * reach, dome = rest * rest * rest;
        float flank = 4 * dome * (1 - dome); // largest halfway down the slope
        float height = peak.height * (dome + flank * (ridged - 0.5f) * 0.1f);
        if (height > 0) sum += Sixth(height);

        weights.rim = std::max(weights.rim, 0.55f * dome);
        weights.crater = std::max(weights.crater, 0.22f * flank * (1 - ridged));
        weights.talus = std::max(weights.talus, Band(reach, 0.72f, 0.24f));
    }
    return MergedHeight(sum);
}

float VaelLandforms::Basin(Vec3 p, GroundWeights& weights) const {
    float reach = BasinReach(p);
    if (reach >= 1.85f) return 0;
    reach *= 1 + (TerrainNoise::At(p / 150.0f + detailOffset, seed + 57) - 0.5f) * 0.06f;

    weights.crater = std::max(weights.crater, 0.2f * (1 - Smoothstep((reach - 0.62f) / 0.3f)));
    weights.rim = std::max(weights.rim, 0.8f * Band(reach, 1, 0.22f));

    if (reach < 0.64f) return -basinDepth;
    if (reach < 1) {
        float wall = (reach - 0.64f) / 0.36f;
        wall += sphere::Sin(4 * Pi * wall) * 0.25f / (4 * Pi); // two terraces
        return Lerp(-basinDepth, basinRim, Smoothstep(wall));
    }
    float slope = 1 - Clamp01((reach - 1) / 0.8f);
    return slope * slope * basinRim;
}

float VaelLandforms::Channels(Vec3 p, GroundWeights& weights) const {
    std::span<const int> near = segmentIndex.At(p);
    if (near.empty()) return 0;

    struct Hit {
        float distance = Largest, along = 0, side = 0;
    } hits[MaxPaths];
    for (int i : near) {
        const Segment& segment = segments[size_t(i)];
        Vec3 way = segment.b - segment.a, from = p - segment.a;
        float square = Dot(way, way), t = square > 0 ? Clamp01(Dot(from, way) / square) : 0;
        float distance = Length(from - way * t);
        Hit& hit = hits[segment.path];
        if (distance < hit.distance)
            hit = {distance, segment.start + segment.length * t, Dot(Cross(way, segment.a), from)};
    }

    float height = 0;
    for (int path = 0; path < int(paths.size()); path++) {
        const Hit& hit = hits[path];
        if (hit.distance < Largest) height += ChannelShape(path, hit.distance, hit.along, hit.side, weights);
    }
    return height;
}

float VaelLandforms::ChannelShape(int index, float distance, float along, float side,
                                  GroundWeights& weights) const {
    const Path& path = paths[size_t(index)];
    float width = path.halfWidth * (1 + 0.22f * sphere::Sin(along / 65 + path.phase));
    if (path.ridge && side < 0) width *= path.asymmetry;
    float across = distance / width;
    if (across >= 1.25f) return 0;
    float taper = Smoothstep(along / 150) * Smoothstep((path.total - along) / 150); // both ends fade out
    if (taper <= 0) return 0;

    float depth = (1 - Smoothstep(across)) * taper;
    if (!path.ridge) {
        weights.crater = std::max(weights.crater, 0.45f * depth);
        weights.talus = std::max(weights.talus, taper * Band(across, 0.75f, 0.4f));
        return -depth * path.height;
    }
    if (across >= 1) return 0;
    float crest = TerrainNoise::At(along / 45, path.phase, 3.1f * float(index), seed + 501);
    weights.rim = std::max(weights.rim, 0.35f * depth);
    return (0.72f + 0.28f * crest) * depth * path.height;
}
