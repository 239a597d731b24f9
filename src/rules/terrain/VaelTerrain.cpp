#include "rules/terrain/VaelTerrain.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/VaelDustLayer.h"

namespace {

constexpr float NormalReach = 0.6f; // metres from a place to the four points around it that give its slope

} // namespace

VaelTerrain::VaelTerrain(const VaelSettings& settings) : VaelTerrain(settings, SeededRandom(settings.seed)) {}

// Some members are made from those above them, so their order matters.
VaelTerrain::VaelTerrain(const VaelSettings& given, SeededRandom random)
    : settings(given), rolling(settings, random), landforms(settings),
      craters(
          settings, [this](Vec3 p) { return Foundation(p); }, &landforms),
      spawn(settings, rolling.Offset(), random, Foundation({0, settings.radius, 0})),
      stations(settings, [this](Vec3 d) { return Natural(d); }), scatter(*this, !settings.rockKit.empty()) {}

float VaelTerrain::Foundation(Vec3 position) const {
    GroundWeights weights;
    float shapes = landforms.Sample(position, weights);
    return rolling.BaseHeight(position, weights.mare) + shapes;
}

float VaelTerrain::Natural(Vec3 direction) const {
    GroundWeights ignored;
    Vec3 p = direction * settings.radius;
    return Foundation(p) + craters.Sample(p, ignored);
}

float VaelTerrain::SampleUnit(Vec3 d, GroundWeights& weights) const {
    Vec3 p = d * settings.radius;
    float shapes = landforms.Sample(p, weights);
    float foundation = shapes + rolling.BaseHeight(p, weights.mare);
    float bowls = craters.Sample(p, weights);
    float height = spawn.SpawnValley(d, foundation, bowls, weights);
    height = stations.StationCraters(d, height, weights);
    spawn.FadePlains(d, weights);
    return height + spawn.ApronHeight(d, weights);
}

float VaelTerrain::Sample(Vec3 direction, GroundWeights& weights) const {
    weights = {};
    return SampleUnit(Normalize(direction), weights);
}

float VaelTerrain::Height(Vec3 direction) const {
    GroundWeights ignored;
    return SampleUnit(Normalize(direction), ignored);
}

Vec3 VaelTerrain::Point(Vec3 direction) const {
    GroundWeights ignored;
    Vec3 d = Normalize(direction);
    return d * (settings.radius + SampleUnit(d, ignored));
}

Vec3 VaelTerrain::Normal(Vec3 direction) const {
    Vec3 d = Normalize(direction), east = sphere::Tangent(d) * (NormalReach / settings.radius),
         south = Cross(d, east);
    return Normalize(Cross(Point(d + east) - Point(d - east), Point(d + south) - Point(d - south)));
}

Vec4 VaelTerrain::SurfaceDataUnit(Vec3 d, const GroundWeights& weights) const {
    float amount = InDustFreeHex(d) ? 0 : VaelDustLayer::Amount(d, settings, weights.crater);
    return {weights.crater, weights.rim, amount, amount * VaelDustLayer::FullThickness(d, settings)};
}

Vec4 VaelTerrain::SurfaceData(Vec3 direction) const {
    GroundWeights weights;
    Vec3 d = Normalize(direction);
    SampleUnit(d, weights);
    return SurfaceDataUnit(d, weights);
}

Vec3 VaelTerrain::SurfacePoint(Vec3 direction) const {
    Vec4 data;
    Vec3 normal;
    return SurfacePoint(direction, data, normal);
}

Vec3 VaelTerrain::SurfacePoint(Vec3 direction, Vec4& data, Vec3& normal) const {
    GroundWeights weights;
    Vec3 d = Normalize(direction);
    float height = SampleUnit(d, weights);
    data = SurfaceDataUnit(d, weights);
    normal = Normal(d);
    return d * (settings.radius + height) + normal * data.a;
}

float VaelTerrain::DustAmount(Vec3 direction, float crater, NoiseCell* cell) const {
    return InDustFreeHex(Normalize(direction)) ? 0 : VaelDustLayer::Amount(direction, settings, crater, cell);
}

float VaelTerrain::Dust(Vec3 direction, NoiseCell* cell) const {
    Vec3 d = Normalize(direction);
    if (InDustFreeHex(d)) return 0;
    auto crater = [&] {
        GroundWeights weights;
        Sample(d, weights);
        return weights.crater;
    };
    float amount = VaelDustLayer::Amount(d, settings, FunctionRef<float()>(crater), cell);
    return amount > 0 && scatter.UnderBoulder(d) ? 0 : amount;
}

bool VaelTerrain::BareInLayer(Vec3 direction) const {
    Vec3 d = Normalize(direction);
    return VaelDustLayer::Amount(d, settings, 0.0f) <= 0 && !InDustFreeHex(d) && !scatter.UnderBoulder(d);
}

void VaelTerrain::SetDustFreeHexes(std::span<const std::vector<Vec3>> polygons) {
    dustFreeSets.push_back(std::make_unique<const DustFreeAreas>(polygons, settings.radius));
    dustFree.store(dustFreeSets.back().get(), std::memory_order_release);
}

bool VaelTerrain::InDustFreeHex(Vec3 direction) const {
    const DustFreeAreas* areas = dustFree.load(std::memory_order_acquire);
    return areas && areas->Contains(direction);
}
