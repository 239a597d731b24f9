#include "rules/terrain/LandformPlacer.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"

namespace {
constexpr float PathStep = 18; // metres between the points of a path, on a moon with a radius of 2,000 m
constexpr float Turn = 2 * Pi;
} // namespace

LandformPlacer::LandformPlacer(VaelLandforms& land, const VaelSettings& settings)
    : land(land), settings(settings), random(settings.seed + 9173), radius(land.radius), scale(land.scale),
      relief(land.relief), highest(settings.mountainHeight * scale * relief), anchors{Up} {}

void LandformPlacer::Place() {
    land.provinceOffset = DrawOffset(300);
    land.detailOffset = DrawOffset(300);
    if (relief <= 0) return;
    PlaceBasin();
    PlaceMountains();
    IndexPeaks(); // `PathBlocked` needs the index
    PlaceRilles();
    PlaceRidges();
    IndexPaths();
}

Vec3 LandformPlacer::DrawOffset(float size) {
    float x = Draw(), y = Draw(), z = Draw();
    return Vec3(x, y, z) * size;
}

Vec3 LandformPlacer::DrawHeading(Vec3 at) { return sphere::Heading(at, Draw() * Turn); }

float LandformPlacer::PoleArc(Vec3 direction) const { return sphere::FromPole(direction) * radius; }

void LandformPlacer::PlaceBasin() {
    land.basinRadius = 520 * scale;
    land.basinDepth = 34 * scale * relief;
    land.basinRim = 30 * scale * relief;
    float fromPole = Draw(112, 138) * DegreesToRadians, azimuth = Draw() * Turn; // in the southern half
    Vec3 centre(sphere::Cos(azimuth) * sphere::Sin(fromPole), sphere::Cos(fromPole),
                sphere::Sin(azimuth) * sphere::Sin(fromPole));
    land.basinCenter = centre * radius;
    anchors.push_back(Normalize(land.basinCenter));

    AddPeak(centre, 0.4f * highest, 2.5f);
    for (int i = 0; i < 2; i++)
        AddPeak(sphere::Travel(centre, DrawHeading(centre), 110 * scale / radius), 0.22f * highest, 2.5f);

    constexpr int RimSlots = 10;
    for (int i = 0; i < RimSlots; i++) {
        float place = 0.6f * Draw() + float(i);
        if (random.Next() < 0.18) continue; // a gap in the ring
        float reach = Draw(1.14f, 1.26f) * land.basinRadius;
        Vec3 peak = sphere::Travel(centre, sphere::Heading(centre, place * Turn / RimSlots), reach / radius);
        AddPeak(peak, highest * Draw(0.18f, 0.4f), 2.8f);
    }
}

void LandformPlacer::AddPeak(Vec3 direction, float height, float spread) {
    if (height <= 1) return;
    land.peaks.push_back(
        {Normalize(direction) * radius, std::max(60 * scale, height * spread), height, 50 * Draw()});
}

void LandformPlacer::PlaceMountains() {
    if (highest <= 1) return;
    for (int number = 0; number < settings.mountainRanges; number++)
        for (int attempt = 0; attempt < 80 && !PlaceRange(number); attempt++) {
        }
    PlaceIsolatedPeaks();
}

bool LandformPlacer::PlaceRange(int number) {
    Vec3 start, heading;
    if (!StartRange(number, start, heading)) return false;
    float length = scale * Draw(900, 1500);
    float share = number == 0 ? 0.85f : Draw(0.75f, 1);
    std::vector<Peak> range = TraceRange(start, heading, length, highest * share);
    if (range.size() < 2) return false;
    land.peaks.insert(land.peaks.end(), range.begin(), range.end());
    anchors.push_back(start);
    return true;
}

/// In worlds with a spawn valley, the middle of the first range is beyond the valley's pass, roughly ahead of
/// the station's door. The middle of each later range is the one of several random places that is farthest
/// from the pole, the basin and the ranges before it.
bool LandformPlacer::StartRange(int number, Vec3& start, Vec3& heading) {
    if (number == 0) {
        float azimuth = Draw();
        azimuth = settings.spawnCraterEnabled
                      ? (azimuth - 0.5f) * 0.5f + settings.spawnValleyPassAzimuth * DegreesToRadians
                      : azimuth * Turn;
        float arc = (land.reserved + scale * Draw(540, 620)) / radius;
        start = {sphere::Cos(azimuth) * sphere::Sin(arc), sphere::Cos(arc),
                 sphere::Sin(azimuth) * sphere::Sin(arc)};
        heading = Normalize(Cross(Up, start));
        return true;
    }
    float best = -1;
    for (int i = 0; i < 24; i++) {
        Vec3 candidate = sphere::RandomDirection(random);
        if (PoleArc(candidate) < land.reserved + 650 * scale || land.BasinReach(candidate * radius) < 2.2f)
            continue;
        float nearest = std::numeric_limits<float>::max();
        for (Vec3 anchor : anchors) nearest = std::min(nearest, Distance(candidate, anchor));
        if (nearest > best) {
            best = nearest;
            start = candidate;
        }
    }
    if (best < 0) return false;
    heading = DrawHeading(start);
    return true;
}

/// Returns the peaks of a range along a great circle; none if one of its high peaks doesn't fit.
std::vector<VaelLandforms::Peak> LandformPlacer::TraceRange(Vec3 start, Vec3 heading, float length,
                                                            float tallest) {
    std::vector<Peak> range;
    // Only the peaks before this range count as neighbours, since those of one range may overlap.
    size_t before = land.peaks.size();
    float smallest = 60 * scale;
    Vec3 side = Normalize(Cross(start, heading));
    for (float along = -length / 2; along <= length / 2;) {
        float envelope = sphere::Sin((along / length + 0.5f) * Pi); // lower towards both ends
        float height = tallest * (0.5f + 0.5f * envelope) * Draw(0.75f, 1.05f);
        float peakRadius = std::max(smallest, height * Draw(3, 3.4f));
        Vec3 onRidge = sphere::Travel(start, heading, along / radius);
        Vec3 peak = sphere::Travel(onRidge, side, (Draw() - 0.5f) * peakRadius * 0.5f / radius);
        if (!PeakFits(peak, peakRadius, before)) return {};
        range.push_back({peak * radius, peakRadius, height, 50 * Draw()});

        if (random.Next() < 0.7) { // a lower peak beside it
            float lower = height * Draw(0.3f, 0.5f), lowerRadius = std::max(smallest, 3.2f * lower);
            Vec3 beside = sphere::Travel(start, heading, (along + 0.4f * peakRadius) / radius);
            float away = random.Next() < 0.5 ? -peakRadius : peakRadius;
            beside = sphere::Travel(beside, side, away * 0.55f / radius);
            if (PeakFits(beside, lowerRadius, before))
                range.push_back({beside * radius, lowerRadius, lower, 50 * Draw()});
        }
        along += peakRadius * Draw(0.7f, 0.85f);
    }
    return range;
}

void LandformPlacer::PlaceIsolatedPeaks() {
    for (int i = 0; i <= settings.mountainRanges; i++) {
        float best = -1;
        Peak peak;
        for (int candidate = 0; candidate < 32; candidate++) {
            Vec3 direction = sphere::RandomDirection(random);
            float height = highest * Draw(0.3f, 0.6f), peakRadius = std::max(60 * scale, 3.2f * height);
            if (PoleArc(direction) < land.reserved + 300 * scale) continue;
            if (!PeakFits(direction, peakRadius, land.peaks.size())) continue;
            float free = std::numeric_limits<float>::max();
            for (const Peak& other : land.peaks)
                free = std::min(free, Distance(direction * radius, other.center) - other.radius);
            if (free > best) {
                best = free;
                peak = {direction * radius, peakRadius, height, 0};
            }
        }
        if (best < 0) return; // no room left
        peak.phase = 50 * Draw();
        land.peaks.push_back(peak);
    }
}

/// Whether a peak keeps its distance from the spawn valley, the basin and the first `among` peaks.
bool LandformPlacer::PeakFits(Vec3 direction, float peakRadius, size_t among) const {
    if (PoleArc(direction) < land.reserved + peakRadius + 30 * scale) return false;
    Vec3 place = direction * radius;
    if (land.basinRadius > 0 &&
        Distance(place, land.basinCenter) < 0.5f * peakRadius + 1.75f * land.basinRadius)
        return false;
    for (size_t i = 0; i < among; i++) {
        const Peak& other = land.peaks[i];
        if (Distance(place, other.center) < 0.72f * (other.radius + peakRadius)) return false;
    }
    return true;
}

void LandformPlacer::PlaceRilles() {
    int placed = 0;
    for (int attempt = 0; attempt < 120 && placed < settings.rilleCount; attempt++) {
        Vec3 start = sphere::RandomDirection(random);
        if (PoleArc(start) < land.reserved + 220 * scale || PathBlocked(start, false)) continue;
        Vec3 heading = DrawHeading(start);
        int steps = RoundToInt(Draw(55, 90));
        Path path = Trace(
            steps, false, [](Vec3) { return true; }, start, heading, 0.36f, 0.12f);
        if (path.points.size() <= 27 || land.paths.size() >= VaelLandforms::MaxPaths) continue;
        path.halfWidth = scale * Draw(22, 30);
        path.height = relief * scale * Draw(7, 11);
        land.paths.push_back(std::move(path));
        placed++;
    }
}

void LandformPlacer::PlaceRidges() {
    Vec3 basin = Normalize(land.basinCenter);
    // Places up to three ridges round the basin's centre.
    for (int i = 0; i < 3 && land.paths.size() < VaelLandforms::MaxPaths; i++) {
        Vec3 outwards = sphere::Heading(basin, (0.5f * Draw() + float(i)) * Turn / 3);
        Vec3 start = sphere::Travel(basin, outwards, land.basinRadius * Draw(0.36f, 0.52f) / radius);
        Vec3 heading = Normalize(Cross(start, outwards));
        int steps = RoundToInt(Draw(16, 24));
        auto inBasin = [&](Vec3 d) { return land.BasinReach(d * radius) < 0.66f; };
        Path path = Trace(steps, true, inBasin, start, heading, 0.06f, 0.03f);
        if (path.points.size() > 7) SetRidge(path);
    }

    int placed = 0;
    for (int attempt = 0; attempt < 300 && placed < 3 && land.paths.size() < VaelLandforms::MaxPaths;
         attempt++) {
        Vec3 start = sphere::RandomDirection(random);
        if (land.Mare(start * radius) < 0.75f || PathBlocked(start, true)) continue;
        Vec3 heading = DrawHeading(start);
        int steps = RoundToInt(Draw(30, 48));
        auto onPlain = [&](Vec3 d) { return land.Mare(d * radius) > 0.3f; };
        Path path = Trace(steps, true, onPlain, start, heading, 0.1f, 0.05f);
        if (path.points.size() <= 13) continue;
        SetRidge(path);
        placed++;
    }
}

void LandformPlacer::SetRidge(Path& path) {
    path.halfWidth = scale * Draw(34, 50);
    path.height = relief * scale * Draw(4, 7);
    path.asymmetry = Draw(0.5f, 0.7f);
    land.paths.push_back(std::move(path));
}

bool LandformPlacer::PathBlocked(Vec3 direction, bool ridge) const {
    if (PoleArc(direction) < land.reserved + 60 * scale) return true;
    float reach = land.BasinReach(direction * radius);
    if (ridge ? reach > 0.72f && reach < 1.9f : reach > 0.62f && reach < 1.3f)
        return true; // too close to the basin's rim
    return land.MountainHeight(direction * radius) > (ridge ? 8 : 18) * scale * relief;
}

template <class Keep>
VaelLandforms::Path LandformPlacer::Trace(int steps, bool ridge, Keep&& keep, Vec3 at, Vec3 heading,
                                          float wiggle, float drift) {
    Path path;
    path.ridge = ridge;
    path.phase = 20 * Draw();
    float wigglePhase = 10 * Draw(), driftPhase = 10 * Draw(), frequency = Draw(0.4f, 0.6f);
    for (int i = 0; i < steps && !PathBlocked(at, ridge) && keep(at); i++) {
        path.points.push_back(at * radius);
        float angle = sphere::Sin(wigglePhase + frequency * float(i)) * wiggle +
                      sphere::Sin(driftPhase + 0.17f * float(i)) * drift;
        heading = heading * sphere::Cos(angle) + Cross(at, heading) * sphere::Sin(angle) +
                  at * (Dot(at, heading) * (1 - sphere::Cos(angle)));
        at = sphere::Travel(at, heading, PathStep * scale / radius);
        heading = Normalize(ProjectOnPlane(heading, at));
    }
    return path;
}

void LandformPlacer::IndexPeaks() {
    for (const Peak& peak : land.peaks) {
        float reach = 1.16f * peak.radius; // the outline is uneven, and may reach farther than the radius
        land.peakIndex.Add(int(&peak - land.peaks.data()), peak.center - reach, peak.center + reach);
    }
}

void LandformPlacer::IndexPaths() {
    for (Path& path : land.paths) {
        float reach = path.halfWidth * (path.ridge ? 1 : 1.25f) * 1.3f;
        for (size_t i = 1; i < path.points.size(); i++) {
            Vec3 a = path.points[i - 1], b = path.points[i];
            land.segmentIndex.Add(int(land.segments.size()), glm::min(a, b) - reach, glm::max(a, b) + reach);
            land.segments.push_back({a, b, path.total, Distance(a, b), int(&path - land.paths.data())});
            path.total += Distance(a, b);
        }
    }
}
