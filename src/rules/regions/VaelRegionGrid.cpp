#include "rules/regions/VaelRegionGrid.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/resources/Resources.h"
#include <cstdlib>

namespace VaelRegionGrid {
namespace {

constexpr int Magic = 0x31475256; // "VRG1"
constexpr size_t HeadBytes = 16, CentreBytes = 12;

/// The new vertices of one subdivision step, each in the middle of an edge and found by that edge's ends.
class Midpoints {
public:
    explicit Midpoints(std::vector<Vec3>& vertices) : vertices(vertices), edges(vertices.size()) {}

    int Between(int a, int b) {
        if (a > b) std::swap(a, b);
        for (Edge& edge : edges[a]) {
            if (edge.end == b) return edge.middle;
            if (edge.end >= 0) continue;
            edge = {b, int(vertices.size())};
            vertices.push_back(Normalize(vertices[a] + vertices[b]));
            return edge.middle;
        }
        std::abort(); // a vertex has six edges at most
    }

private:
    struct Edge {
        int end = -1, middle = -1;
    };
    std::vector<Vec3>& vertices;
    std::vector<std::array<Edge, 6>> edges; ///< by the end with the lower number
};

} // namespace

Subdivision::Subdivision(int level) : triangles(Ico.begin(), Ico.end()) {
    const float g = 1.618033988749895f; // the golden ratio
    for (Vec3 v :
         {Vec3(-1, g, 0), Vec3(1, g, 0), Vec3(-1, -g, 0), Vec3(1, -g, 0), Vec3(0, -1, g), Vec3(0, 1, g),
          Vec3(0, -1, -g), Vec3(0, 1, -g), Vec3(g, 0, -1), Vec3(g, 0, 1), Vec3(-g, 0, -1), Vec3(-g, 0, 1)})
        vertices.push_back(Normalize(v));
    for (int i = 0; i < level; i++) Refine();
}

void Subdivision::Refine() {
    Midpoints middle(vertices);
    std::vector<std::array<int, 3>> finer;
    finer.reserve(triangles.size() * 4);
    vertices.reserve(vertices.size() * 4 - 6);
    for (auto [a, b, c] : triangles) {
        int p = middle.Between(a, b), q = middle.Between(b, c), r = middle.Between(c, a);
        finer.insert(finer.end(), {{a, p, r}, {b, q, p}, {c, r, q}, {p, q, r}});
    }
    triangles = std::move(finer);
}

std::vector<Vec3> Load(int level) {
    auto table = Resources::File(Format("Vael/RegionGrid_L{}", level));
    if (!table) throw InvalidData(Format("Region table {}: missing", level));
    return Read(table->Bytes(), level);
}

std::vector<Vec3> Read(std::span<const uint8_t> table, int level) {
    auto require = [&](bool sound, const char* fault) {
        if (!sound) throw InvalidData(Format("Region table {}: {}", level, fault));
    };
    require(table.size() == HeadBytes + CountFor(level) * CentreBytes, "wrong length");
    Reader in(table);
    require(in.Int32() == Magic, "not a region table");
    require(in.Int32() == level, "made for another level");
    require(in.Int32() == CountFor(level), "wrong number of centres");
    in.Skip(4); // iterations

    std::vector<Vec3> centres(CountFor(level));
    for (Vec3& centre : centres) {
        float x = in.Float(), y = in.Float(), z = in.Float();
        centre = Normalize(Vec3(x, y, z));
        require(LengthSquared(centre) > 0.5f, "a centre is no direction");
    }
    return centres;
}

std::vector<uint8_t> Write(std::span<const Vec3> centres, int level, int iterations) {
    Writer out;
    for (int value : {Magic, level, int(centres.size()), iterations}) out.Int32(value);
    for (Vec3 centre : centres) {
        out.Float(centre.x);
        out.Float(centre.y);
        out.Float(centre.z);
    }
    return out.Take();
}

} // namespace VaelRegionGrid
