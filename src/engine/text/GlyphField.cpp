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

// Outlines that lie closer together than this count as touching, in texels.
constexpr float Touching = 0.03f;

float Turn(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

bool Near(const Edge& e, const Edge& f) {
    return std::max(e.a.x, e.b.x) + Touching >= std::min(f.a.x, f.b.x) &&
           std::max(f.a.x, f.b.x) + Touching >= std::min(e.a.x, e.b.x) &&
           std::max(e.a.y, e.b.y) + Touching >= std::min(f.a.y, f.b.y) &&
           std::max(f.a.y, f.b.y) + Touching >= std::min(e.a.y, e.b.y);
}

// Finds where `f` crosses `e` or ends on it, and adds these places to `cuts`, as shares of the length of `e`.
void FindCuts(const Edge& e, const Edge& f, std::vector<float>& cuts) {
    Vec2 along = e.b - e.a, across = f.b - f.a;
    float length = Length(along), turn = Turn(along, across);
    auto add = [&](float share) {
        if (share * length > Touching && (1 - share) * length > Touching) cuts.push_back(share);
    };
    for (Vec2 end : {f.a, f.b}) {
        if (std::abs(Turn(along, end - e.a)) <= Touching * length)
            add(Dot(end - e.a, along) / (length * length));
    }
    if (turn == 0) return;
    float share = Turn(f.a - e.a, across) / turn, ofOther = Turn(f.a - e.a, along) / turn;
    if (ofOther > 0 && ofOther < 1) add(share);
}

// How many outlines go round a point: counter-clockwise ones add 1, clockwise ones subtract 1.
int Winding(const std::vector<Edge>& edges, Vec2 p) {
    int turns = 0;
    for (const Edge& e : edges) {
        if ((e.a.y > p.y) == (e.b.y > p.y)) continue;
        float x = e.a.x + (e.b.x - e.a.x) * (p.y - e.a.y) / (e.b.y - e.a.y);
        if (x > p.x) turns += e.b.y > e.a.y ? 1 : -1;
    }
    return turns;
}

// Whether one side of an edge is ink and the other isn't. Where strokes overlap, both sides are ink.
bool IsVisible(const std::vector<Edge>& all, const Edge& e) {
    Vec2 middle = (e.a + e.b) * 0.5f, along = e.b - e.a;
    Vec2 aside = Vec2(-along.y, along.x) * (2 * Touching / std::max(Length(along), 1e-6f));
    return (Winding(all, middle + aside) != 0) != (Winding(all, middle - aside) != 0);
}

// The parts of the outlines that separate ink from paper.
std::vector<Edge> VisibleEdges(const std::vector<Edge>& all, const std::vector<size_t>& contourEnds) {
    std::vector<std::vector<float>> cuts(all.size());
    bool anyCut = false;
    for (size_t i = 0; i < all.size(); i++) {
        for (size_t j = i + 1; j < all.size(); j++) {
            if (!Near(all[i], all[j])) continue;
            FindCuts(all[i], all[j], cuts[i]);
            FindCuts(all[j], all[i], cuts[j]);
            anyCut |= !cuts[i].empty() || !cuts[j].empty();
        }
    }

    std::vector<Edge> visible;
    if (!anyCut) { // no contour is cut, so each is visible as a whole or not at all
        size_t first = 0;
        for (size_t end : contourEnds) {
            auto begin = all.begin() + std::ptrdiff_t(first), last = all.begin() + std::ptrdiff_t(end);
            auto longest = std::max_element(
                begin, last, [](auto& e, auto& f) { return Length(e.b - e.a) < Length(f.b - f.a); });
            if (longest != last && IsVisible(all, *longest)) visible.insert(visible.end(), begin, last);
            first = end;
        }
        return visible;
    }
    for (size_t i = 0; i < all.size(); i++) {
        cuts[i].push_back(1);
        std::sort(cuts[i].begin(), cuts[i].end());
        Vec2 from = all[i].a;
        for (float cut : cuts[i]) {
            Edge piece{from, all[i].a + (all[i].b - all[i].a) * cut};
            if (IsVisible(all, piece)) visible.push_back(piece);
            from = piece.b;
        }
    }
    return visible;
}

} // namespace

GlyphField GlyphField::Frame(const FontFace::Extent& ink) {
    GlyphField field;
    IVec2 low = IVec2(glm::floor(ink.low * TexelsPerEm)) - Reach,
          high = IVec2(glm::ceil(ink.high * TexelsPerEm)) + Reach;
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
            Edge edge{contour[i] * TexelsPerEm - corner,
                      contour[(i + 1) % contour.size()] * TexelsPerEm - corner};
            if (edge.a != edge.b) edges.push_back(edge);
        }
        contourEnds.push_back(edges.size());
    }

    // For each texel, the squared distance to the nearest visible edge, but at most `Far`.
    constexpr float Far = float((Reach + 1) * (Reach + 1));
    std::vector<float> distance(size_t(width) * size_t(height), Far);
    float reach = Reach + face.ExtraWeight() / 2 * TexelsPerEm;
    for (const Edge& e : VisibleEdges(edges, contourEnds)) {
        int left = std::max(0, int(std::min(e.a.x, e.b.x) - reach)),
            right = std::min(width, int(std::max(e.a.x, e.b.x) + reach) + 1);
        int bottom = std::max(0, int(std::min(e.a.y, e.b.y) - reach)),
            top = std::min(height, int(std::max(e.a.y, e.b.y) + reach) + 1);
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

    // Distances count as positive inside the letter and as negative outside. A texel is inside if `turns`,
    // the sum over the edges to its left, isn't 0: an upward edge adds 1, a downward edge subtracts 1.
    texels.resize(distance.size());
    std::vector<std::pair<float, int>> crossings;
    float fatter = face.ExtraWeight() / 2 * TexelsPerEm;
    for (int y = 0; y < height; y++) {
        float middle = float(y) + 0.5f;
        crossings.clear();
        for (const Edge& e : edges) {
            if ((e.a.y > middle) == (e.b.y > middle)) continue;
            crossings.push_back(
                {e.a.x + (e.b.x - e.a.x) * (middle - e.a.y) / (e.b.y - e.a.y), e.b.y > e.a.y ? 1 : -1});
        }
        std::sort(crossings.begin(), crossings.end());
        size_t next = 0;
        int turns = 0;
        for (int x = 0; x < width; x++) {
            while (next < crossings.size() && crossings[next].first < float(x) + 0.5f)
                turns += crossings[next++].second;
            size_t i = size_t(y) * size_t(width) + size_t(x);
            float inside = (turns != 0 ? 1.0f : -1.0f) * std::sqrt(distance[i]) + fatter;
            texels[i] = uint8_t(Clamp(128 + inside * (127.0f / Reach), 0.0f, 255.0f) + 0.5f);
        }
    }
}

} // namespace engine
