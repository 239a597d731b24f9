#include "rules/regions/RegionGridGenerator.h"
#include "engine/core/Log.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"
#include <algorithm>
#include <utility>

namespace VaelRegionGrid {
namespace {

DVec3 Normalized(DVec3 v) {
    double length = Length(v);
    return length > 0 ? v / length : v;
}

/// Returns the point that divides the triangle ABC into three whose shares of its area are `target`.
DVec3 EqualAreaPoint(DVec3 A, DVec3 B, DVec3 C, DVec3 target) {
    constexpr double Whole = 0.999999999999;
    for (int i = 0; i < 3; i++)
        if (target[i] > Whole) return i == 0 ? A : i == 1 ? B : C;

    double total = SphericalArea(A, B, C);
    DVec3 weights = target;
    DVec3 p = Normalized(A * weights.x + B * weights.y + C * weights.z);
    for (int step = 0; step < 60; step++) {
        DVec3 share = DVec3(SphericalArea(p, B, C), SphericalArea(A, p, C), SphericalArea(A, B, p)) / total;
        for (int i = 0; i < 3; i++) {
            if (target[i] <= 0)
                weights[i] = 0;
            else if (share[i] > 1e-15)
                weights[i] *= target[i] / share[i];
        }
        weights /= weights.x + weights.y + weights.z;
        p = Normalized(A * weights.x + B * weights.y + C * weights.z);
    }
    return p;
}

/// The area of each centre's cell, and the middle of the cell multiplied by that area.
struct Cells {
    std::vector<double> area;
    std::vector<DVec3> middle;

    Cells(std::span<const DVec3> points, std::span<const std::array<int, 3>> triangles)
        : area(points.size()), middle(points.size()) {
        for (auto [a, b, c] : triangles) {
            DVec3 corner = Normalized(Cross(points[b] - points[a], points[c] - points[a]));
            if (Dot(corner, points[a]) < 0) corner = -corner;
            AddKite(points, a, b, c, corner);
            AddKite(points, b, c, a, corner);
            AddKite(points, c, a, b, corner);
        }
    }

private:
    /// The part of a cell that lies in one triangle: between the centre, the middles of two edges and the
    /// cell's corner.
    void AddKite(std::span<const DVec3> points, int v, int next, int previous, DVec3 corner) {
        DVec3 p = points[v], m1 = (p + points[next]) / 2.0, m2 = (p + points[previous]) / 2.0;
        double a1 = Length(Cross(m1 - p, corner - p)) / 2, a2 = Length(Cross(corner - p, m2 - p)) / 2;
        area[v] += a1 + a2;
        middle[v] += (p + m1 + corner) * (a1 / 3) + (p + corner + m2) * (a2 / 3);
    }
};

/// Each edge once, in the order in which the triangles first name it.
std::vector<std::pair<int, int>> Edges(std::span<const std::array<int, 3>> triangles, size_t vertices) {
    std::vector<std::vector<int>> known(vertices);
    std::vector<std::pair<int, int>> edges;
    for (const auto& t : triangles) {
        for (int i = 0; i < 3; i++) {
            int a = t[i], b = t[(i + 1) % 3];
            auto& others = known[std::min(a, b)];
            if (std::ranges::find(others, std::max(a, b)) != others.end()) continue;
            others.push_back(std::max(a, b));
            edges.emplace_back(a, b);
        }
    }
    return edges;
}

} // namespace

double SphericalArea(DVec3 a, DVec3 b, DVec3 c) {
    return 2 * exact::Atan2(std::abs(Dot(a, Cross(b, c))), 1 + Dot(a, b) + Dot(a, c) + Dot(b, c));
}

Topology Build(int level) {
    Subdivision sphere;
    Topology result;
    auto offer = [&](int vertex, int face, DVec2 weights) {
        if (result.face[vertex] >= 0) return; // a vertex of several triangles belongs to the first
        result.face[vertex] = face;
        result.wa[vertex] = weights.x;
        result.wb[vertex] = weights.y;
    };
    auto grow = [&] {
        result.face.resize(sphere.vertices.size(), -1);
        result.wa.resize(sphere.vertices.size());
        result.wb.resize(sphere.vertices.size());
    };

    using Corners = std::array<DVec2, 3>;
    std::vector<Corners> corners(Ico.size(), {DVec2(1, 0), DVec2(0, 1), DVec2(0, 0)});
    grow();
    for (int k = 0; k < int(Ico.size()); k++)
        for (int i = 0; i < 3; i++) offer(Ico[k][i], k, corners[k][i]);

    for (int step = 0; step < level; step++) {
        sphere.Refine();
        grow();
        std::vector<Corners> finer;
        for (size_t k = 0; k < corners.size(); k++) {
            auto [a, b, c] = corners[k];
            DVec2 p = (a + b) / 2.0, q = (b + c) / 2.0, r = (c + a) / 2.0;
            auto [onAB, onBC, onCA] = sphere.triangles[4 * k + 3];
            int face = int(k >> 2 * step);
            offer(onAB, face, p);
            offer(onBC, face, q);
            offer(onCA, face, r);
            finer.insert(finer.end(),
                         {Corners{a, p, r}, Corners{b, q, p}, Corners{c, r, q}, Corners{p, q, r}});
        }
        corners = std::move(finer);
    }
    result.midpoint = std::move(sphere.vertices);
    result.triangles = std::move(sphere.triangles);
    return result;
}

std::vector<Vec3> Generate(const Topology& topology, int iterations, float lloyd, float flow) {
    size_t count = topology.midpoint.size();
    std::vector<DVec3> points(count);
    ParallelFor(
        count,
        [&](size_t v) {
            auto corner = [&](int i) {
                return Normalized(DVec3(topology.midpoint[Ico[topology.face[v]][i]]));
            };
            double a = topology.wa[v], b = topology.wb[v];
            points[v] = EqualAreaPoint(corner(0), corner(1), corner(2), {a, b, 1 - a - b});
        },
        1024);

    auto edges = Edges(topology.triangles, count);
    // The share of a hexagon's area that each cell should have: the twelve pentagons are smaller.
    std::vector<double> share(count, 1);
    std::fill_n(share.begin(), 12, 5 / 6.0);

    std::vector<double> size(count);
    std::vector<DVec3> drift(count);
    for (int step = 0; step < iterations; step++) {
        Cells cells(points, topology.triangles);
        double mean = 0;
        for (size_t v = 0; v < count; v++) mean += size[v] = cells.area[v] / share[v];
        mean /= double(count);

        std::ranges::fill(drift, DVec3(0));
        for (auto [from, to] : edges) {
            DVec3 push = (points[to] - points[from]) * ((size[to] - size[from]) / mean);
            drift[from] += push;
            drift[to] += push;
        }
        for (size_t v = 0; v < count; v++) {
            DVec3 middle = Normalized(cells.middle[v] / cells.area[v]);
            points[v] =
                Normalized(points[v] + (middle - points[v]) * double(lloyd) + drift[v] * double(flow / 6));
        }
    }

    std::vector<Vec3> centres;
    for (DVec3 p : points) centres.push_back(Normalize(Vec3(p)));
    return centres;
}

std::string Stats(std::span<const Vec3> centres, std::span<const std::array<int, 3>> triangles,
                  float radius) {
    std::vector<DVec3> points(centres.begin(), centres.end());
    Cells cells(points, triangles);
    std::vector<int> sides(points.size());
    std::vector<double> longest(points.size()), shortest(points.size(), 1e300);
    for (const auto& t : triangles) {
        for (int i = 0; i < 3; i++) {
            double spacing = Distance(points[t[i]], points[t[(i + 1) % 3]]);
            sides[t[i]]++;
            longest[t[i]] = std::max(longest[t[i]], spacing);
            shortest[t[i]] = std::min(shortest[t[i]], spacing);
        }
    }

    std::vector<double> widths, shapes, deviations;
    double mean = 0;
    for (size_t v = 0; v < points.size(); v++) {
        if (sides[v] != 6) continue;
        widths.push_back(std::sqrt(cells.area[v] / VaelRegionGrid::HexagonArea) * radius);
        shapes.push_back(longest[v] / shortest[v]);
        mean += widths.back();
    }
    mean /= double(widths.size());
    for (double width : widths) deviations.push_back(std::abs(width / mean - 1));

    for (auto* list : {&widths, &shapes, &deviations}) std::ranges::sort(*list);
    auto at = [](const std::vector<double>& sorted, double share) {
        return sorted[std::min(sorted.size() - 1, size_t(RoundHalfEven(double(sorted.size() - 1) * share)))];
    };
    return Format(
        "{} cells, mean width {:.2f} m; 95% within ±{:.1f}%, 99% within ±{:.1f}%, "
        "range {:.2f}–{:.2f} m; shape (longest/shortest neighbour spacing) median {:.3f}, 99% ≤ {:.3f}",
        points.size(), mean, at(deviations, 0.95) * 100, at(deviations, 0.99) * 100, widths.front(),
        widths.back(), at(shapes, 0.5), at(shapes, 0.99));
}

} // namespace VaelRegionGrid
