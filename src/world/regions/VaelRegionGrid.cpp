#include "world/regions/VaelRegionGrid.h"

#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include <bit>
#include <cstring>

namespace VaelRegionGrid {
namespace {

/// How a region table begins; the centres follow, three floats each.
struct TableHead {
    int32_t magic = 0x31475256; // "VRG1"
    int32_t level = 0, count = 0, iterations = 0;
};
static_assert(std::endian::native == std::endian::little, "region tables are little-endian");

/// The new vertices on the edges of one subdivision step, found by the edge's ends.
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
    std::vector<std::array<Edge, 6>> edges; ///< by the lower end
};

} // namespace

Subdivision::Subdivision(int level) : triangles(Ico.begin(), Ico.end()) {
    const float g = 1.618033988749895f; // the golden ratio
    for (Vec3 v : {Vec3(-1, g, 0), Vec3(1, g, 0), Vec3(-1, -g, 0), Vec3(1, -g, 0), Vec3(0, -1, g), Vec3(0, 1, g),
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

std::vector<Vec3> Read(std::span<const std::byte> table, int level) {
    TableHead head;
    if (table.size() < sizeof head) throw EndOfData(Format("Region table {}: cut short", level));
    std::memcpy(&head, table.data(), sizeof head);
    if (head.magic != TableHead().magic) throw InvalidData(Format("Region table {}: not a region table", level));
    if (head.level != level) throw InvalidData(Format("Region table {}: made for level {}", level, head.level));
    if (head.count != CountFor(level) || table.size() != sizeof head + head.count * sizeof(Vec3))
        throw InvalidData(Format("Region table {}: {} centres in {} bytes", level, head.count, table.size()));

    std::vector<Vec3> centres(head.count);
    std::memcpy(centres.data(), table.data() + sizeof head, centres.size() * sizeof(Vec3));
    for (Vec3& centre : centres) {
        centre = Normalize(centre);
        if (!(LengthSquared(centre) > 0.5f)) throw InvalidData(Format("Region table {}: a centre is no direction", level));
    }
    return centres;
}

std::vector<std::byte> Write(std::span<const Vec3> centres, int level, int iterations) {
    TableHead head{.level = level, .count = int32_t(centres.size()), .iterations = iterations};
    std::vector<std::byte> table(sizeof head + centres.size_bytes());
    std::memcpy(table.data(), &head, sizeof head);
    std::memcpy(table.data() + sizeof head, centres.data(), centres.size_bytes());
    return table;
}

} // namespace VaelRegionGrid
