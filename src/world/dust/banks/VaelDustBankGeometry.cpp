#include "world/dust/banks/VaelDustBankGeometry.h"
#include "engine/maths/Scalar.h"
#include "rules/places/VaelSurfaceUV.h"
#include "world/dust/banks/DustContour.h"
#include <algorithm>
#include <optional>

namespace {

using VaelDustBankGeometry::Ground;

constexpr int Pages = VaelCleanMask::PagesPerAxis, PageCells = VaelCleanMask::PageCells,
              PageSize = VaelCleanMask::PageSize;
constexpr int ChunkCells = Pages * PageCells;

/// Vertices of one ring, which is the bank's profile: a hidden one under the dust's top, seven on the bulge,
/// a hidden one just above the ground.
constexpr int RingSize = 9;
/// Metres by which the hidden vertices reach back into the dust, and lie below its top or above the ground,
/// so that no gap shows.
constexpr float SkirtWidth = 0.015f, SkirtDepth = 0.0008f;
/// Metres. Two neighbouring rings aren't joined if the dust is thinner than this at both.
constexpr float ThinnestDust = 0.001f;

/// Sweeps the bank's profile along contours. Places are in cells of the chunk's clean mask.
class BankSweep {
public:
    BankSweep(const DustPageMap& pages, const Ground& ground) : pages(pages), ground(ground) {}

    void Add(const DustContour& contour) {
        line = &contour;
        support.assign(contour.points.size(), std::nullopt);
        marked.assign(contour.points.size(), false);
        MarkBends();
        MarkCorners();
        MarkGaps();

        int last = int(contour.points.size()) - 1, first = -1, before = -1;
        for (int i : Marked()) {
            int ring = contour.closed && i == last ? first : AddRing(i);
            if (before >= 0)
                Connect(before, ring);
            else
                first = ring;
            before = ring;
        }
    }

    MeshData mesh;

private:
    struct SurfacePoint {
        Vec3 position, up;
        Vec4 colour;
    };

    /// The top of the dust at a place.
    SurfacePoint Surface(Vec2 place) const {
        int n = ground.cells;
        float u = Clamp01(place.x / ChunkCells) * float(n), v = Clamp01(place.y / ChunkCells) * float(n);
        int column = std::min(int(u), n - 1), row = std::min(int(v), n - 1);
        float right = u - float(column), ahead = v - float(row);
        int a = row * (n + 1) + column, b = a + 1, c = a + n + 1; // the triangle at the lower left
        Vec3 weights(1 - right - ahead, right, ahead);
        if (right + ahead > 1) {
            a = c + 1;
            std::swap(b, c);
            weights = {right + ahead - 1, 1 - right, 1 - ahead};
        }
        auto blend = [&](auto list) {
            return list[a] * weights.x + list[b] * weights.y + list[c] * weights.z;
        };
        return {blend(ground.positions), Normalize(blend(ground.normals)), blend(ground.colours)};
    }

    /// The dust left at a cell, 0 to 255; 255 (untouched) where there is no page.
    float Value(int x, int y) const {
        x = Clamp(x, 0, ChunkCells);
        y = Clamp(y, 0, ChunkCells);
        int px = std::min(x / PageCells, Pages - 1), py = std::min(y / PageCells, Pages - 1);
        const DustPageRef& page = pages[DustPageKey(px, py)];
        return page ? (*page)[(y - py * PageCells) * PageSize + x - px * PageCells] : 255;
    }

    float Sample(Vec2 place) const {
        int x = FloorToInt(place.x), y = FloorToInt(place.y);
        float right = place.x - float(x), up = place.y - float(y);
        return Lerp(Lerp(Value(x, y), Value(x + 1, y), right),
                    Lerp(Value(x, y + 1), Value(x + 1, y + 1), right), up);
    }

    /// The direction towards more dust, smoothed over five cells.
    Vec2 MaskGradient(Vec2 p) const {
        Vec2 gradient(0);
        for (int k = -2; k <= 2; k++) {
            float weight = k == 0 ? 6 : k == 1 || k == -1 ? 4 : 1, side = float(k);
            gradient.x += weight * (Sample(p + Vec2(2, side)) - Sample(p + Vec2(-2, side)));
            gradient.y += weight * (Sample(p + Vec2(side, 2)) - Sample(p + Vec2(side, -2)));
        }
        return gradient;
    }

    /// Returns the place with the most dust that is found within two cells of a point of the contour. The
    /// bank's texture coordinates lie there, since on the contour itself half the dust is gone.
    Vec2 Support(int point) {
        if (line->closed && point + 1 == int(support.size())) point = 0;
        if (support[point]) return *support[point];

        constexpr float Deep = 160;
        Vec2 p = line->points[point], best = p;
        float highest = Sample(p);
        auto search = [&](Vec2 gradient) {
            Vec2 way = Normalize(gradient);
            for (int k = 1; k <= 8; k++) {
                Vec2 place = p + way * (float(k) / 4);
                float dust = Sample(place);
                if (dust < 127.5f) return;
                if (dust > highest) {
                    highest = dust;
                    best = place;
                }
            }
        };
        search(MaskGradient(p));
        if (highest < Deep) {
            Vec2 x(0.25f, 0), y(0, 0.25f);
            search({Sample(p + x) - Sample(p - x), Sample(p + y) - Sample(p - y)});
        }
        support[point] = best;
        return best;
    }

    std::vector<int> Marked() const {
        std::vector<int> points;
        for (int i = 0; i < int(marked.size()); i++) {
            if (marked[i]) points.push_back(i);
        }
        return points;
    }

    /// Marks as many points as the line needs to keep its shape.
    void MarkBends() {
        std::vector<Vec3> lifted;
        for (Vec2 place : line->points) lifted.push_back(Surface(place).position);
        int last = int(lifted.size()) - 1, middle = line->closed ? (last + 1) / 2 : last;
        std::vector<std::pair<int, int>> open{{0, middle}};
        if (line->closed) {
            open.emplace_back(middle, last);
            for (int i : {(last + 1) / 3, (last + 1) * 2 / 3}) marked[i] = true;
        }
        for (int i : {0, middle, last}) marked[i] = true;

        float tolerance = std::min(ground.roundness * 0.25f, 0.008f);
        while (!open.empty()) {
            auto [start, end] = open.back();
            open.pop_back();
            Vec3 way = lifted[end] - lifted[start];
            float square = LengthSquared(way), farthest = tolerance * tolerance;
            int bend = -1;
            for (int k = start + 1; k < end; k++) {
                Vec3 offset = lifted[k] - lifted[start];
                float along = square > 1e-12f ? Clamp01(Dot(offset, way) / square) : 0;
                float distance = LengthSquared(offset - way * along);
                if (distance > farthest) {
                    farthest = distance;
                    bend = k;
                }
            }
            if (bend < 0) continue;
            marked[bend] = true;
            open.emplace_back(start, bend);
            open.emplace_back(bend, end);
        }
    }

    /// Marks points close to sharp corners, on both sides: otherwise the shading of a corner would spread
    /// along the straight edges beside it.
    void MarkCorners() {
        constexpr int Near = 3;
        const auto& points = line->points;
        for (int i : Marked()) {
            if (i < Near || i + Near >= int(points.size())) continue;
            Vec2 in = Normalize(points[i] - points[i - Near]), out = Normalize(points[i + Near] - points[i]);
            if (Dot(in, out) < 0.9f) marked[i - Near] = marked[i + Near] = true;
        }
    }

    /// Marks more points where texture coordinates would run across cleaned ground between two marked ones.
    void MarkGaps() {
        std::vector<std::pair<int, int>> open;
        auto points = Marked();
        for (size_t i = 1; i < points.size(); i++) open.emplace_back(points[i - 1], points[i]);
        while (!open.empty()) {
            auto [start, end] = open.back();
            open.pop_back();
            if (end <= start + 1 || !SpansCleanGround(Support(start), Support(end))) continue;
            int middle = (start + end) / 2;
            marked[middle] = true;
            open.emplace_back(start, middle);
            open.emplace_back(middle, end);
        }
    }

    bool SpansCleanGround(Vec2 from, Vec2 to) const {
        int steps = std::max(2, int(std::ceil(2 * Distance(from, to))));
        for (int k = 1; k < steps; k++) {
            if (Sample(Lerp(from, to, float(k) / float(steps))) < 125) return true;
        }
        return false;
    }

    /// The direction along the surface from the dust to the cleaned ground.
    Vec3 CleanSide(Vec2 place, Vec3 up) const {
        Vec2 gradient = MaskGradient(place);
        Vec3 a = Surface(place + Vec2(1, 0)).position - Surface(place - Vec2(1, 0)).position;
        Vec3 e = Surface(place + Vec2(0, 1)).position - Surface(place - Vec2(0, 1)).position;
        // The next chunk also has this ring on the shared border, and neither knows the other's dust, so both
        // lay it along the border.
        auto onBorder = [](float cell) { return cell <= 0 || cell >= ChunkCells; };
        if (onBorder(place.x)) return Normalize(e) * (gradient.y > 0 ? -1.0f : 1.0f);
        if (onBorder(place.y)) return Normalize(a) * (gradient.x > 0 ? -1.0f : 1.0f);
        // On the ground, the mask's axes are rarely at right angles or equally long.
        float A = Dot(a, a), E = Dot(e, e), W = Dot(a, e), det = std::max(A * E - W * W, 1e-15f);
        Vec3 dustward =
            a * ((gradient.x * E - gradient.y * W) / det) + e * ((gradient.y * A - gradient.x * W) / det);
        dustward = Normalize(ProjectOnPlane(dustward, up));
        return LengthSquared(dustward) < 0.1f ? Normalize(Cross(up, Right)) : -dustward;
    }

    /// Adds the profile at a point of the contour, and returns its first vertex.
    int AddRing(int point) {
        Vec2 place = line->points[point], uv = Support(point) / float(ChunkCells);
        auto [top, up, colour] = Surface(place);
        Vec3 side = CleanSide(place, up), base = top - up * colour.a;
        float height = colour.a / 2, width = std::min(ground.roundness, height);
        const ChunkAddress& chunk = ground.chunk;
        Vec2 face = (place / float(ChunkCells) + Vec2(chunk.x, chunk.y)) / float(ground.grid.perFace);
        Vec2 atlas = VaelSurfaceUV::Atlas(chunk.face, face.x, face.y);

        int first = int(mesh.positions.size());
        auto add = [&](Vec3 position, Vec3 normal) {
            mesh.positions.push_back(position);
            mesh.normals.push_back(normal);
            mesh.colours.push_back(colour);
            mesh.uvs.push_back(uv);
            mesh.uvs2.push_back(atlas);
        };
        add(top - side * SkirtWidth - up * SkirtDepth, up);
        // Half an ellipse from the dust's top over its widest place down to the ground.
        for (int k = 0; k < RingSize - 2; k++) {
            float angle = float(90 - 30 * k) * DegreesToRadians, out = std::cos(angle),
                  high = std::sin(angle);
            add(base + up * (height + height * high) + side * (width * out),
                Normalize(side * (out / std::max(width, 0.001f)) + up * (high / std::max(height, 0.001f))));
        }
        add(base - side * SkirtWidth + up * SkirtDepth, -up);
        return first;
    }

    void Connect(int from, int to) {
        if (std::max(mesh.colours[from].a, mesh.colours[to].a) < ThinnestDust) return;
        const auto &p = mesh.positions, &n = mesh.normals;
        for (int i = 0; i < RingSize - 1; i++) {
            uint32_t a0 = from + i, a1 = a0 + 1, b0 = to + i, b1 = b0 + 1;
            bool outwards = Dot(Cross(p[a1] - p[a0], p[b0] - p[a0]), n[a0] + n[a1] + n[b0]) >= 0;
            if (outwards)
                mesh.indices.insert(mesh.indices.end(), {a0, a1, b0, a1, b1, b0});
            else
                mesh.indices.insert(mesh.indices.end(), {a0, b0, a1, a1, b0, b1});
        }
    }

    const DustPageMap& pages;
    const Ground& ground;
    const DustContour* line = nullptr;
    std::vector<bool> marked;                 ///< the points of the line that get a ring
    std::vector<std::optional<Vec2>> support; ///< results of `Support`, by point
};

} // namespace

MeshData VaelDustBankGeometry::Extract(const DustPageMap& pages, const Ground& ground, int key) {
    BankSweep sweep(pages, ground);
    for (const DustContour& contour : TraceDustContours(*pages[key], key)) sweep.Add(contour);
    return std::move(sweep.mesh);
}

VaelDustBankGeometry::Batch VaelDustBankGeometry::UpdatePages(std::span<const VaelPageSnapshot> pages,
                                                              const Ground& ground, Cache& cache,
                                                              const DustPageSet& active,
                                                              const VaelCompletedDustField* field) {
    std::vector<VaelPageSnapshot> composed;
    if (field) {
        composed = cache.completed.Compose(DustPageMap(pages), active, *field);
        pages = composed;
    }
    DustPageMap byKey(pages);

    Batch batch;
    std::erase_if(cache.entries, [&](const auto& entry) {
        bool gone = !byKey[entry.first] || !active[entry.first];
        if (gone && entry.second.hasBank) batch.removed.push_back(entry.first);
        return gone;
    });
    for (const VaelPageSnapshot& page : pages) {
        if (!active[page.key]) continue;
        std::array<DustPageRef, 9> block;
        for (int i = 0; i < 9; i++)
            block[i] = byKey[DustPageKey(page.key % Pages + i % 3 - 1, page.key / Pages + i / 3 - 1)];
        Cache::Entry& entry = cache.entries[page.key];
        if (entry.block == block) continue;

        bool isClear = page.data == VaelCompletedDustField::ClearPage(), hadBank = entry.hasBank;
        Result bank = isClear ? Result() : Extract(byKey, ground, page.key);
        entry = {std::move(block), !bank.positions.empty()};
        if (entry.hasBank)
            batch.updates.emplace_back(page.key, std::move(bank));
        else if (hadBank)
            batch.removed.push_back(page.key);
    }
    return batch;
}

MeshData VaelDustBankGeometry::Build(std::span<const VaelPageSnapshot> pages, const Ground& ground) {
    DustPageMap byKey(pages);
    BankSweep sweep(byKey, ground);
    for (const VaelPageSnapshot& page : pages) {
        for (const DustContour& contour : TraceDustContours(*page.data, page.key)) sweep.Add(contour);
    }
    return std::move(sweep.mesh);
}
