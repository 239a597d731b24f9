#include "rules/terrain/VaelCraterField.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/TerrainNoise.h"
#include "rules/terrain/VaelLandforms.h"

namespace {

constexpr float Reach = 1.43f; // radii from a crater's middle at which its last trace ends
// Also in radii: how far a crater is taken to reach while it is placed, and in `index`.
constexpr float IndexReach = 1.45f;

float DrawPhase(SeededRandom& random) { return random.NextFloat() * 20; }

/// The turn about x, y and z by these degrees, in the order z, x, y.
Quat ExactEuler(Vec3 degrees) {
    auto turn = [](Vec3 axis, float angle) {
        float half = angle * DegreesToRadians / 2, sine = sphere::Sin(half);
        return Quat(sphere::Cos(half), axis.x * sine, axis.y * sine, axis.z * sine);
    };
    return turn(Up, degrees.y) * turn(Right, degrees.x) * turn(Forward, degrees.z);
}

} // namespace

VaelCraterField::VaelCraterField(const VaelSettings& settings, FunctionRef<float(Vec3)> foundation,
                                 const VaelLandforms* landforms)
    : settings(settings), landforms(landforms), scale(std::min(1.0f, settings.radius / 900)),
      worldSize(Clamp(settings.radius / 2000, 0.35f, 2.0f)) {
    if (settings.craterDensity <= 0) return;
    SeededRandom designed(settings.seed + 4617), complex(settings.seed + 7411), small(settings.seed + 9901);
    PlaceComplex(complex);
    if (settings.spawnCraterEnabled) PlaceInSpawnValley(designed);
    PlaceSetPieces(designed);
    PlaceSpawnRing(designed);
    PlaceGlobally(designed);
    PlaceSatellites(designed);
    PlaceSmall(small);
    ParallelFor(
        craters.size(), [&](size_t i) { SetDepth(craters[i], foundation); }, 64);
}

float VaelCraterField::ValleyFloorInner() const { return settings.spawnCraterFloorRadius + 22; }
float VaelCraterField::ValleyFloorOuter() const {
    return settings.spawnValleyRadius * 0.93f - settings.spawnValleyWallWidth;
}

int VaelCraterField::Count(Kind kind) const {
    return int(
        std::count_if(craters.begin(), craters.end(), [&](const Crater& c) { return c.kind == kind; }));
}

Vec3 VaelCraterField::OnBall(Vec3 direction) const { return Normalize(direction) * settings.radius; }

// Large craters with terraced walls and a peak in the middle.
void VaelCraterField::PlaceComplex(SeededRandom& random) {
    float worlds = settings.radius / 2000;
    int target = RoundToInt(std::min(settings.craterDensity, 1.5f) * 7 * worlds * worlds);
    int placed = 0;
    for (int attempt = 0; attempt < 400 && placed < target; attempt++) {
        Vec3 center = sphere::RandomDirection(random) * settings.radius;
        float radius = worldSize * (110 + random.NextFloat() * 65);
        if (landforms && !landforms->Clear(center, radius)) continue;
        placed += Add(center, radius, DrawPhase(random), Kind::Complex, Class::Landmark);
    }
}

void VaelCraterField::PlaceInSpawnValley(SeededRandom& random) {
    struct {
        float azimuth, size;
        Kind kind;
    } const pieces[] = {
        {25, 1, Kind::Fresh}, {140, 0.85f, Kind::Simple}, {205, 0.7f, Kind::Fresh}, {330, 0.8f, Kind::Fresh}};
    float inner = ValleyFloorInner(), outer = ValleyFloorOuter(), arc = (inner + outer) / 2 / settings.radius;
    for (auto& piece : pieces) {
        float azimuth = piece.azimuth * DegreesToRadians;
        Vec3 direction(sphere::Cos(azimuth) * sphere::Sin(arc), sphere::Cos(arc),
                       sphere::Sin(azimuth) * sphere::Sin(arc));
        Add(direction * settings.radius, (outer - inner) / 3.1f * piece.size, DrawPhase(random), piece.kind,
            Class::Landmark);
    }
}

// Hand-set craters beyond the valley's wall, for the first view from its crest.
void VaelCraterField::PlaceSetPieces(SeededRandom& random) {
    struct {
        float x, size, z;
    } const pieces[] = {{-0.85f, 62, 0.8f},   {0.65f, 85, 1.12f},   {-0.22f, 38, 1.45f},
                        {1.32f, 54, 0.18f},   {-1.45f, 78, -0.18f}, {0.6f, 68, -1.2f},
                        {-0.52f, 95, -1.35f}, {1.42f, 105, 1.48f},  {-1.8f, 110, 1.6f}};
    float distance = VaelLandforms::SpawnReserve(settings) + 160;
    for (auto& piece : pieces) {
        float x = scale * (distance * piece.x + (random.NextFloat() - 0.5f) * 8),
              z = scale * distance * piece.z;
        Add(OnBall({x, settings.radius, z}), piece.size * scale, DrawPhase(random),
            piece.size < 60 ? Kind::Fresh : Kind::Simple, Class::Landmark);
    }
}

void VaelCraterField::PlaceSpawnRing(SeededRandom& random) {
    float reserve = VaelLandforms::SpawnReserve(settings);
    for (int i = RoundToInt(settings.craterDensity * 32); i > 0; i--) {
        float azimuth = random.NextFloat() * (2 * Pi);
        float distance = scale * (reserve + 65 + random.NextFloat() * 435);
        float size = 20 + random.NextFloat() * 14;
        float phase = DrawPhase(random);
        Kind kind = random.NextFloat() < 0.35f ? Kind::Fresh : Kind::Simple;
        Add(OnBall({sphere::Cos(azimuth) * distance, settings.radius, sphere::Sin(azimuth) * distance}),
            scale * size, phase, kind, Class::Landmark);
    }
}

// Craters spread evenly over the whole world, on a spiral that turns by the golden angle from one to the
// next.
void VaelCraterField::PlaceGlobally(SeededRandom& random) {
    float worlds = settings.radius / 2000;
    int count = int(Clamp(RoundHalfEven(settings.craterDensity * 4800 * worlds * worlds), 1.0f, 60000.0f));
    float x = random.NextFloat(), y = random.NextFloat(), z = random.NextFloat();
    Quat turn = ExactEuler(Vec3(x, y, z) * 360.0f);
    constexpr float GoldenAngle = 2.3999631f;
    for (int i = 0; i < count; i++) {
        float height = 1 - (float(i) + 0.5f) * 2 / float(count), side = std::sqrt(1 - height * height);
        float azimuth = float(i) * GoldenAngle;
        Vec3 direction = turn * Vec3(sphere::Cos(azimuth) * side, height, sphere::Sin(azimuth) * side);
        float size = float(exact::Pow(random.NextFloat(), 2.2));
        float radius = scale * Lerp(settings.smallCraterRadius, settings.largeCraterRadius, size);
        Kind kind = radius < scale * 45 && random.NextFloat() < 0.2f ? Kind::Fresh : Kind::Simple;
        Add(direction * settings.radius, radius, DrawPhase(random), kind, Class::Global);
    }
}

// Up to two small craters beside some of the larger ones, but not beside those with a peak.
void VaelCraterField::PlaceSatellites(SeededRandom& random) {
    for (size_t i = 0, before = craters.size(); i < before; i++) {
        Crater main = craters[i];
        if (main.radius < 45 || main.kind == Kind::Complex || random.NextFloat() > 0.4f) continue;
        for (int satellite = 0; satellite < 2; satellite++) {
            float radius = scale * (15 + random.NextFloat() * 13);
            Vec3 heading = sphere::Heading(Normalize(main.center), random.NextFloat() * (2 * Pi));
            Vec3 center = OnBall(main.center + heading * ((main.radius + radius) * 1.55f));
            float phase = DrawPhase(random);
            Add(center, radius, phase, random.NextFloat() < 0.3f ? Kind::Fresh : Kind::Simple,
                Class::Landmark);
        }
    }
}

void VaelCraterField::PlaceSmall(SeededRandom& random) {
    float worlds = settings.radius / 2000;
    int count = int(std::min(RoundHalfEven(settings.freshCraterDensity * 9000 * worlds * worlds), 120000.0f));
    for (int i = 0; i < count; i++) {
        Vec3 center = sphere::RandomDirection(random) * settings.radius;
        float radius = worldSize * (6 + float(exact::Pow(random.NextFloat(), 1.8)) * 8);
        Add(center, radius, DrawPhase(random), Kind::Fresh, Class::Small);
    }
}

bool VaelCraterField::Add(Vec3 center, float radius, float phase, Kind kind, Class place) {
    Crater crater{center, radius, phase, kind};
    if (!KeepsOffSpawn(crater, place) || !KeepsOffLandforms(crater, place) || !KeepsOffOthers(crater, place))
        return false;
    int number = int(craters.size());
    if (place == Class::Small) smallStart = std::min(smallStart, number);
    index.Add(number, center - IndexReach * radius, center + IndexReach * radius);
    craters.push_back(crater);
    return true;
}

bool VaelCraterField::KeepsOffSpawn(const Crater& crater, Class place) const {
    float reach = IndexReach * crater.radius;
    if (settings.spawnCraterEnabled) {
        float arc = sphere::FromPole(crater.center) * settings.radius;
        bool onValleyFloor = arc - reach > ValleyFloorInner() && arc + reach < ValleyFloorOuter();
        if (!onValleyFloor && arc - reach < VaelLandforms::SpawnReserve(settings)) return false;
    }
    float distance = Distance(crater.center, OnBall({0, settings.radius, -22})); // from the spawn point
    if (distance < reach + settings.spawnClearRadius + 8) return false;
    return place == Class::Landmark || place == Class::Small || distance >= scale * 390;
}

bool VaelCraterField::KeepsOffLandforms(const Crater& crater, Class place) const {
    if (!landforms || place == Class::Small || crater.kind == Kind::Complex) return true;
    if (std::abs(landforms->BasinReach(crater.center) - 1) < 0.35f) return false; // on the basin's rim
    return crater.radius <= scale * 30 || landforms->MountainHeight(crater.center) <= scale * 25;
}

bool VaelCraterField::KeepsOffOthers(const Crater& crater, Class place) const {
    bool free = true, small = place == Class::Small;
    float reach = IndexReach * crater.radius;
    index.InBox(crater.center - reach, crater.center + reach, [&](int i) {
        const Crater& other = craters[size_t(i)];
        float distance = Distance(crater.center, other.center);
        float low = distance - 1.2f * crater.radius, high = distance + 1.2f * crater.radius;
        if (small == (i >= smallStart))
            free = distance >= (other.radius + crater.radius) * (small ? 1.15f : 1.4f);
        else if (other.kind == Kind::Complex)
            free = low >= 1.1f * other.radius;
        else
            free = high <= 0.3f * other.radius || low >= 1.25f * other.radius; // on its floor or clear of it
        return free;
    });
    return free;
}

void VaelCraterField::SetDepth(Crater& crater, FunctionRef<float(Vec3)> foundation) const {
    Vec3 up = Normalize(crater.center), east = sphere::Tangent(up), north = Cross(up, east);
    auto slope = [&](Vec3 way) {
        Vec3 step = way * (crater.radius / 2);
        return (foundation(OnBall(crater.center + step)) - foundation(OnBall(crater.center - step))) /
               crater.radius;
    };
    float eastwards = slope(east), northwards = slope(north);
    float steepest = float(exact::Tan(settings.slopeLimit * DegreesToRadians));
    crater.depthScale =
        Clamp(1 - std::sqrt(eastwards * eastwards + northwards * northwards) / (0.8f * steepest), 0.3f, 1.0f);

    bool fresh = crater.kind == Kind::Fresh;
    float depth =
        crater.kind == Kind::Complex
            ? std::min(0.17f * crater.radius, 34 * worldSize)
            : std::min({crater.radius * settings.craterDepthRatio * (fresh ? 1.1f : 1),
                        settings.terrainHeight * 0.35f, crater.radius * steepest * (fresh ? 0.25f : 0.22f)});
    crater.depth = depth * crater.depthScale;
}

float VaelCraterField::Sample(Vec3 p, GroundWeights& weights) const {
    float height = 0;
    for (int i : index.At(p)) {
        const Crater& crater = craters[size_t(i)];
        float reach = Distance(p, crater.center) / crater.radius;
        if (reach > Reach) continue;
        float outline = TerrainNoise::At(p / (0.35f * crater.radius) + crater.phase, settings.seed + 911);
        reach *= 1 + (outline - 0.5f) * 0.045f;
        height += crater.kind == Kind::Complex ? ComplexProfile(crater, reach, weights)
                                               : BowlProfile(crater, reach, weights);
    }
    return height;
}

/// A bowl with a raised rim; fresh ones are sharper and lie in a bright collar of thrown-out rock.
float VaelCraterField::BowlProfile(const Crater& crater, float reach, GroundWeights& weights) const {
    bool fresh = crater.kind == Kind::Fresh;
    float bowl = fresh ? Smoothstep((reach - 0.32f) / 0.64f) : Smoothstep((reach - 0.38f) / 0.62f);
    float fall = Smoothstep((reach - 0.95f) / (fresh ? 0.35f : 0.45f));
    float rim = Smoothstep((reach - 0.7f) * 4) * (1 - fall);

    float share = !fresh ? 1 : crater.radius < scale * 15 ? 0.45f : 0.8f;
    weights.crater = std::max(weights.crater, (1 - Smoothstep((reach - 0.8f) / 0.21f)) * share);
    weights.rim = std::max(weights.rim, rim);
    if (fresh) {
        float collar = Clamp01(1 - (reach - 0.95f) / 0.48f) * Smoothstep((reach - 0.85f) / 0.15f) * 0.7f;
        weights.rim = std::max(weights.rim, collar);
    }
    return crater.depth * (bowl - 1 + rim * (fresh ? 0.24f : 0.14f));
}

float VaelCraterField::ComplexProfile(const Crater& crater, float reach, GroundWeights& weights) const {
    float depth = crater.depth, height = -depth;
    if (reach >= 1) {
        float slope = 1 - Clamp01((reach - 1) / 0.43f);
        height = 0.18f * depth * slope * slope;
    } else if (reach >= 0.42f) {
        float wall = (reach - 0.42f) / 0.58f;
        wall += sphere::Sin(6 * Pi * wall) * 0.3f / (6 * Pi); // terraces
        height = Lerp(-depth, 0.18f * depth, Smoothstep(wall));
    }
    float inPeak = reach / 0.27f;
    if (inPeak < 1) {
        float rest = 1 - inPeak * inPeak, peak = rest * rest * rest;
        weights.rim = std::max(weights.rim, 0.6f * peak);
        height += 0.8f * depth * peak;
    }
    weights.crater = std::max(weights.crater, Clamp01(inPeak) * (1 - Smoothstep((reach - 0.8f) * 4)) * 0.6f);
    weights.rim = std::max(weights.rim, Clamp01(1 - std::abs(reach - 1) / 0.2f));
    return height;
}

float VaelCraterField::RockBoost(Vec3 p) const {
    float boost = 0;
    for (int i : index.At(p)) {
        const Crater& crater = craters[size_t(i)];
        float reach = Distance(p, crater.center) / crater.radius;
        if (reach > Reach) continue;
        // Rocks lie on the wall and the rim, and on the peak of a complex crater.
        float rocks = Smoothstep((reach - 0.5f) / 0.35f) * (1 - Smoothstep((reach - 1.1f) / 0.33f));
        if (crater.kind == Kind::Complex) rocks = std::max(rocks, Clamp01(1 - reach / 0.3f));
        boost = std::max(boost, rocks * (crater.kind == Kind::Fresh    ? 1
                                         : crater.kind == Kind::Simple ? 0.3f
                                                                       : 0.7f));
    }
    return boost;
}
