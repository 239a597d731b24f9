#include "engine/text/GlyphField.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// A directed straight piece of an outline, in texels.
struct Edge {
    Vec2 a, b;
};

// The side of a directed line that a point lies on. Points on the line count as right of it, for every caller alike.
bool IsLeft(const Edge& line, Vec2 p) {
    DVec2 along = DVec2(line.b) - DVec2(line.a), to = DVec2(p) - DVec2(line.a);
    return along.x * to.y - along.y * to.x > 0;
}

bool Cross(const Edge& e, const Edge& f) {
    if (std::max(e.a.x, e.b.x) < std::min(f.a.x, f.b.x) || std::max(f.a.x, f.b.x) < std::min(e.a.x, e.b.x)) return false;
    if (std::max(e.a.y, e.b.y) < std::min(f.a.y, f.b.y) || std::max(f.a.y, f.b.y) < std::min(e.a.y, e.b.y)) return false;
    return IsLeft(e, f.a) != IsLeft(e, f.b) && IsLeft(f, e.a) != IsLeft(f, e.b);
}

// Where e is cut by the line through f, as a share of e.
float CutAt(const Edge& e, const Edge& f) {
    DVec2 across = DVec2(f.b) - DVec2(f.a), along = DVec2(e.b) - DVec2(e.a), to = DVec2(f.a) - DVec2(e.a);
    double turn = along.x * across.y - along.y * across.x;
    return turn == 0 ? 0.5f : float(Clamp((to.x * across.y - to.y * across.x) / turn, 0.0, 1.0));
}

// How often the outlines run round a point, counter-clockwise ones positive.
int Winding(const std::vector<Edge>& edges, Vec2 p) {
    int turns = 0;
    for (const Edge& e : edges) {
        if ((e.a.y > p.y) == (e.b.y > p.y)) continue;
        float x = e.a.x + (e.b.x - e.a.x) * (p.y - e.a.y) / (e.b.y - e.a.y);
        if (x > p.x) turns += e.b.y > e.a.y ? 1 : -1;
    }
    return turns;
}

// Whether one side of an edge is ink and the other isn't. Where strokes overlap, both are.
bool IsVisible(const std::vector<Edge>& all, const Edge& e) {
    Vec2 middle = (e.a + e.b) * 0.5f, along = e.b - e.a;
    Vec2 aside = Vec2(-along.y, along.x) * (0.02f / std::max(Length(along), 1e-6f));
    return (Winding(all, middle + aside) != 0) != (Winding(all, middle - aside) != 0);
}

// The parts of the outlines that separate ink from paper. Between two crossings an outline is visible as a whole or not at
// all, so one test serves each run.
std::vector<Edge> VisibleEdges(const std::vector<Edge>& all, const std::vector<size_t>& contourEnds) {
    std::vector<std::vector<float>> cuts(all.size());
    for (size_t i = 0; i < all.size(); i++) {
        for (size_t j = i + 1; j < all.size(); j++) {
            if (!Cross(all[i], all[j])) continue;
            cuts[i].push_back(CutAt(all[i], all[j]));
            cuts[j].push_back(CutAt(all[j], all[i]));
        }
    }

    std::vector<Edge> visible, run;
    auto endRun = [&] {
        if (run.empty()) return;
        auto length = [](const Edge& e) { return Length(e.b - e.a); };
        const Edge& longest = *std::max_element(run.begin(), run.end(), [&](auto& e, auto& f) { return length(e) < length(f); });
        if (IsVisible(all, longest)) visible.insert(visible.end(), run.begin(), run.end());
        run.clear();
    };
    size_t first = 0;
    for (size_t end : contourEnds) {
        for (size_t i = first; i < end; i++) {
            std::sort(cuts[i].begin(), cuts[i].end());
            Vec2 from = all[i].a;
            for (float cut : cuts[i]) {
                Vec2 to = all[i].a + (all[i].b - all[i].a) * cut;
                run.push_back({from, to});
                endRun();
                from = to;
            }
            run.push_back({from, all[i].b});
        }
        endRun();
        first = end;
    }
    return visible;
}

} // namespace

GlyphField GlyphField::Frame(const FontFace::Extent& ink) {
    GlyphField field;
    IVec2 low = IVec2(glm::floor(ink.low * TexelsPerEm)) - Reach, high = IVec2(glm::ceil(ink.high * TexelsPerEm)) + Reach;
    field.low = low;
    field.width = high.x - low.x;
    field.height = high.y - low.y;
    return field;
}

void GlyphField::Draw(const FontFace& face, uint32_t glyph) {
    std::vector<Edge> edges;
    std::vector<size_t> contourEnds;
    Vec2 corner(low);
    for (auto& contour : face.OutlineOf(glyph)) {
        for (size_t i = 0; i < contour.size(); i++) {
            Edge edge{contour[i] * TexelsPerEm - corner, contour[(i + 1) % contour.size()] * TexelsPerEm - corner};
            if (edge.a != edge.b) edges.push_back(edge);
        }
        contourEnds.push_back(edges.size());
    }

    // The squared distance to the nearest visible edge, as far as the field reaches.
    constexpr float Far = float((Reach + 1) * (Reach + 1));
    std::vector<float> distance(size_t(width) * size_t(height), Far);
    float reach = Reach + face.ExtraWeight() / 2 * TexelsPerEm;
    for (const Edge& e : VisibleEdges(edges, contourEnds)) {
        int left = std::max(0, int(std::min(e.a.x, e.b.x) - reach)), right = std::min(width, int(std::max(e.a.x, e.b.x) + reach) + 1);
        int bottom = std::max(0, int(std::min(e.a.y, e.b.y) - reach)), top = std::min(height, int(std::max(e.a.y, e.b.y) + reach) + 1);
        Vec2 along = e.b - e.a;
        float perLength = 1 / std::max(Dot(along, along), 1e-12f);
        for (int y = bottom; y < top; y++) {
            float* row = &distance[size_t(y) * size_t(width)];
            float dy = float(y) + 0.5f - e.a.y;
            for (int x = left; x < right; x++) {
                float dx = float(x) + 0.5f - e.a.x;
                float t = std::min(std::max((dx * along.x + dy * along.y) * perLength, 0.0f), 1.0f);
                float offX = dx - along.x * t, offY = dy - along.y * t;
                row[x] = std::min(row[x], offX * offX + offY * offY);
            }
        }
    }

    // The sign: from left to right, each outline that is crossed changes how often they run round the texel.
    texels.resize(distance.size());
    std::vector<std::pair<float, int>> crossings;
    float fatter = face.ExtraWeight() / 2 * TexelsPerEm;
    for (int y = 0; y < height; y++) {
        float middle = float(y) + 0.5f;
        crossings.clear();
        for (const Edge& e : edges) {
            if ((e.a.y > middle) == (e.b.y > middle)) continue;
            crossings.push_back({e.a.x + (e.b.x - e.a.x) * (middle - e.a.y) / (e.b.y - e.a.y), e.b.y > e.a.y ? 1 : -1});
        }
        std::sort(crossings.begin(), crossings.end());
        size_t next = 0;
        int turns = 0;
        for (int x = 0; x < width; x++) {
            while (next < crossings.size() && crossings[next].first < float(x) + 0.5f) turns += crossings[next++].second;
            size_t i = size_t(y) * size_t(width) + size_t(x);
            float inside = (turns != 0 ? 1.0f : -1.0f) * std::sqrt(distance[i]) + fatter;
            texels[i] = uint8_t(Clamp(128 + inside * (127.0f / Reach), 0.0f, 255.0f) + 0.5f);
        }
    }
}

} // namespace engine
