#include "rules/regions/VaelRegions.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include "engine/core/NumberText.h"
#include "engine/core/Preferences.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"
#include "engine/tasks/Task.h"
#include "rules/places/CubeSphere.h"
#include "rules/regions/VaelRegionGrid.h"
#include <algorithm>

namespace {

constexpr float SphereArea = 12.566371f; // of radius 1
constexpr float HexagonArea = float(VaelRegionGrid::HexagonArea);

/// The default moon's radius and region size, in metres.
constexpr float DefaultRadius = 2000, DefaultDiameter = 25;
// The preference that holds the radius and region size of the grid that was used last, as "radius|diameter".
constexpr const char* LastGridKey = "VaelRegions.LastGrid";

struct SharedBuild {
    float radius = 0, diameter = 0;
    Task<std::shared_ptr<const VaelRegions>> task;

    bool Is(float r, float d) const { return task && radius == r && diameter == d; }
};
SharedBuild& Shared() {
    static SharedBuild shared;
    return shared;
}

} // namespace

int VaelRegions::LevelFor(float radius, float diameter) {
    float n = (SphereArea * radius * radius / (HexagonArea * diameter * diameter) - 2) / 10;
    float level = float(exact::Log(std::max(n, 1.0f)) / exact::Log(4));
    return Clamp(RoundToInt(level), 0, VaelRegionGrid::MaximumLevel);
}

VaelRegions::VaelRegions(float radius, float diameter, std::vector<Vec3> evenCentres)
    : level(LevelFor(radius, diameter)) {
    VaelRegionGrid::Subdivision sphere(level);
    even = !evenCentres.empty();
    if (even && evenCentres.size() != sphere.vertices.size())
        throw InvalidData(
            Format("{} centres given for {} regions", evenCentres.size(), sphere.vertices.size()));
    centres = std::move(even ? evenCentres : sphere.vertices);
    actualDiameter = std::sqrt(SphereArea * radius * radius / (float(Count()) * HexagonArea));
    Link(sphere.triangles);
    MeasureSpacing(sphere.triangles);
    FillLookup();
}

void VaelRegions::Link(std::span<const std::array<int, 3>> triangles) {
    neighbours.resize(centres.size() * 6);
    counts.resize(centres.size());
    auto link = [&](int from, int to) {
        int32_t* row = &neighbours[from * 6];
        if (std::find(row, row + counts[from], to) == row + counts[from]) row[counts[from]++] = to;
    };
    for (auto [a, b, c] : triangles) {
        link(a, b);
        link(a, c);
        link(b, a);
        link(b, c);
        link(c, a);
        link(c, b);
    }
}

void VaelRegions::MeasureSpacing(std::span<const std::array<int, 3>> triangles) {
    float closest = 4; // squared distance between the two closest centres
    for (auto [a, b, c] : triangles) {
        for (Vec3 way : {centres[a] - centres[b], centres[b] - centres[c], centres[c] - centres[a]})
            closest = std::min(closest, LengthSquared(way));
    }
    // A direction that is closer to one centre than half the smallest distance between centres can't be
    // closer to another. A little less allows for rounding.
    double cosine = exact::Cos(0.49 * exact::Acos(1 - double(closest) / 2));
    certain = cosine * cosine;
}

void VaelRegions::FillLookup() {
    lookup.resize(6 * LookupSize * LookupSize);
    auto place = [](size_t cell) { return (float(cell) + 0.5f) * 2 / LookupSize - 1; };
    ParallelRanges(6 * LookupSize, 16, [&](size_t first, size_t last) {
        for (size_t row = first; row < last; row++) {
            int32_t* cells = &lookup[row * LookupSize];
            // Searches start from a neighbouring cell's region if one is known, which keeps them short.
            int near = row > first ? cells[-LookupSize] : 0;
            for (size_t column = 0; column < LookupSize; column++) {
                Vec3 direction = CubeDirection(int(row / LookupSize), place(column), place(row % LookupSize));
                cells[column] = near = Nearest(direction, near);
            }
        }
    });
}

void VaelRegions::Prepare(float radius, float diameter) {
    if (Shared().Is(radius, diameter) && !Shared().task.Failed()) return;
    Shared() = {radius, diameter, RunTask([=] {
                    auto centres = VaelRegionGrid::Load(LevelFor(radius, diameter));
                    return std::make_shared<const VaelRegions>(radius, diameter, std::move(centres));
                })};
}

bool VaelRegions::IsPrepared(float radius, float diameter) {
    return Shared().Is(radius, diameter) && Shared().task.Done();
}

std::shared_ptr<const VaelRegions> VaelRegions::For(float radius, float diameter) {
    Prepare(radius, diameter);
    auto regions = Shared().task.Result();
    std::string used = NumberText(radius) + "|" + NumberText(diameter);
    if (Preferences::GetText(LastGridKey) != used) {
        Preferences::SetText(LastGridKey, used);
        Preferences::Save();
    }
    return regions;
}

void VaelRegions::PrepareLast() {
    std::string last = Preferences::GetText(LastGridKey);
    size_t bar = std::min(last.find('|'), last.size());
    float radius = float(ParseNumber(last.substr(0, bar)).value_or(0));
    float diameter = bar < last.size() ? float(ParseNumber(last.substr(bar + 1)).value_or(0)) : 0;
    if (radius > 0 && diameter > 0)
        Prepare(radius, diameter);
    else
        Prepare(DefaultRadius, DefaultDiameter);
}

int VaelRegions::Find(Vec3 d) const {
    float x = std::abs(d.x), y = std::abs(d.y), z = std::abs(d.z), depth = std::max({x, y, z});
    int face = x >= y && x >= z ? (d.x > 0 ? 0 : 1) : y >= z ? (d.y > 0 ? 2 : 3) : (d.z > 0 ? 4 : 5);
    auto cell = [&](Vec3 way) {
        float place = (Dot(d, way) / depth * 0.5f + 0.5f) * LookupSize;
        // Also 0 if `d` is zero, which makes `place` NaN.
        return place > 0 ? std::min(int(place), LookupSize - 1) : 0;
    };
    const CubeFace& frame = CubeFaces[face];
    return Nearest(d, lookup[(face * LookupSize + cell(frame.across)) * LookupSize + cell(frame.along)]);
}

int VaelRegions::Nearest(Vec3 direction, int hint) const {
    // Each step goes to the neighbour that is nearest; of those equally near, to the one with the lowest id.
    // So the search always ends, and the corner of three regions always belongs to the same one.
    DVec3 d(direction);
    double nearest = Dot(d, DVec3(centres[hint])), enough = certain * Dot(d, d);
    for (int from = -1; from != hint && nearest * std::abs(nearest) < enough;) {
        from = hint;
        for (int i = 0; i < counts[from]; i++) {
            int id = neighbours[from * 6 + i];
            double near = Dot(d, DVec3(centres[id]));
            if (near > nearest || (near == nearest && id < hint)) {
                hint = id;
                nearest = near;
            }
        }
    }
    return hint;
}

std::vector<Vec3> VaelRegions::Corners(int id) const {
    DVec3 centre(centres[id]);
    DVec3 right = Normalize(Cross(centre, std::abs(centre.y) > 0.9 ? DVec3(0, 0, 1) : DVec3(0, 1, 0)));
    DVec3 ahead = Cross(centre, right);
    std::vector<std::pair<double, DVec3>> around;
    for (int i = 0; i < counts[id]; i++) {
        DVec3 n(centres[Neighbour(id, i)]);
        around.emplace_back(exact::Atan2(Dot(n, ahead), Dot(n, right)), n);
    }
    std::ranges::sort(around, {}, &std::pair<double, DVec3>::first);

    // A corner is equally far from the cell's centre and from those of two successive neighbours.
    std::vector<Vec3> corners;
    for (size_t i = 0; i < around.size(); i++) {
        DVec3 corner =
            Normalize(Cross(around[i].second - centre, around[(i + 1) % around.size()].second - centre));
        corners.emplace_back(Dot(corner, centre) < 0 ? -corner : corner);
    }
    return corners;
}
