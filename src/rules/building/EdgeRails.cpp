#include "rules/building/EdgeRails.h"
#include "engine/maths/Scalar.h"
#include "rules/building/KitSizes.h"

namespace {

constexpr float Shortest = 0.5f; // the shortest railing, in metres

struct Line {
    Vec2 from, way;
};

Vec2 PlanOf(Vec3 p) { return {p.x, p.z}; }

/// An edge moved inwards by the rail's inset.
Line RailLine(const VaelFoundationModule& deck, int edge) {
    int count = int(deck.surface.size());
    Vec2 middle(0);
    for (Vec3 corner : deck.surface) middle += PlanOf(corner) / float(count);
    Vec2 from = PlanOf(deck.surface[size_t(FloorMod(edge, count))]),
         way = Normalize(PlanOf(deck.surface[size_t(FloorMod(edge + 1, count))]) - from), in(-way.y, way.x);
    if (Dot(in, middle - from) < 0) in = -in;
    return {from + in * EdgeRails::Inset, way};
}

/// Where a line meets another one, or `otherwise` if they run side by side.
Vec2 Meet(const Line& line, const Line& other, Vec2 otherwise) {
    float across = line.way.x * other.way.y - line.way.y * other.way.x;
    if (std::abs(across) < 0.05f) return otherwise;
    Vec2 to = other.from - line.from;
    return line.from + line.way * ((other.way.y * to.x - other.way.x * to.y) / across);
}

} // namespace

std::optional<EdgeRails::Ends> EdgeRails::EndsOf(const VaelFoundationModule& deck, int edge) {
    if (deck.surface.size() < 3) return {};
    Vec3 a = deck.surface[size_t(edge)], b = deck.surface[size_t(edge + 1) % deck.surface.size()];
    bool stairs = deck.shape == VaelFoundationModule::Shape::Stairs;
    if (stairs && std::abs(a.y - b.y) > 0.01f) return {};
    Line line = RailLine(deck, edge);
    float length = Distance(PlanOf(a), PlanOf(b));
    Vec2 start = Meet(line, RailLine(deck, edge - 1), line.from + line.way * Inset);
    Vec2 end = Meet(line, RailLine(deck, edge + 1), line.from + line.way * (length - Inset));
    if (Dot(end - start, line.way) < Shortest) return {};
    auto onDeck = [&](Vec2 at) { return Vec3(at.x, stairs ? a.y : deck.SurfaceHeight(at), at.y); };
    return Ends{onDeck(start), onDeck(end)};
}

VaelFoundationModule EdgeRails::Fit(const VaelFoundationModule& railing, float length, float rise) {
    VaelFoundationModule fitted;
    fitted.assetId = railing.assetId;
    fitted.shape = VaelFoundationModule::Shape::EdgeRail;
    fitted.high = rise;
    fitted.spanLength = length;
    fitted.boundsCenter = {0, rise / 2 + kit_size::RailHeight / 2, length / 2};
    fitted.boundsSize = {0.28f, std::abs(rise) + kit_size::RailHeight, length};
    fitted.solidSamples = SolidSamples(length, rise);
    return fitted;
}

int EdgeRails::Bays(float length) { return std::max(1, int(RoundHalfEven(length / PostSpacing))); }

std::vector<Vec3> EdgeRails::SolidSamples(float length, float rise) {
    std::vector<Vec3> samples;
    auto add = [&](float z, std::initializer_list<float> heights) {
        for (float height : heights) samples.emplace_back(0, z * rise / length + height, z);
    };
    int bays = Bays(length);
    for (int post = 0; post <= bays; post++) add(length * float(post) / float(bays), {0.15f, 0.5f, 0.9f});
    for (float z = 0.5f; z < length; z += 0.5f) add(z, {0.56f, 0.83f, 1.05f});
    return samples;
}
