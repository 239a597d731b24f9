#include "world/dust/banks/DustContour.h"

#include <bit>
#include <cstring>
#include <unordered_map>

namespace {

constexpr float HalfDust = 127.5f;

/// Builds lines from the points where the contour passes between two neighbouring cells.
class Tracer {
public:
    explicit Tracer(IVec2 corner) : corner(corner) {}

    /// Adds the part of the contour between four cells with this dust: lower left, lower right, upper right,
    /// upper left.
    void AddCell(int x, int y, const std::array<uint8_t, 4>& dust) {
        static constexpr std::array<IVec2, 4> Corners{IVec2(0, 0), IVec2(1, 0), IVec2(1, 1), IVec2(0, 1)};
        std::array<int, 4> crossings;
        int count = 0;
        for (int i = 0; i < 4; i++) {
            int next = (i + 1) % 4;
            if ((dust[i] > HalfDust) == (dust[next] > HalfDust)) continue;
            IVec2 from = corner + IVec2(x, y) + Corners[i], to = corner + IVec2(x, y) + Corners[next];
            float part = (HalfDust - dust[i]) / (float(dust[next]) - dust[i]);
            crossings[count++] = Node(from, to, Vec2(from) + Vec2(to - from) * part);
        }
        if (count == 2) return Link(crossings[0], crossings[1]);

        // Two opposite corners have dust: the average decides whether they are connected.
        bool lowerLeft = dust[0] > HalfDust,
             middle = (dust[0] + dust[1] + dust[2] + dust[3]) / 4.0f >= HalfDust;
        if (lowerLeft != middle) {
            Link(crossings[0], crossings[3]);
            Link(crossings[1], crossings[2]);
        } else {
            Link(crossings[0], crossings[1]);
            Link(crossings[2], crossings[3]);
        }
    }

    std::vector<DustContour> Lines() {
        std::vector<DustContour> lines;
        for (bool open : {true, false}) {
            for (int i = 0; i < int(nodes.size()); i++) {
                if (nodes[i].visited || (open && nodes[i].b >= 0)) continue;
                DustContour line = Follow(i);
                if (line.points.size() > 1) lines.push_back(std::move(line));
            }
        }
        return lines;
    }

private:
    struct ContourNode {
        Vec2 place;
        int a = -1, b = -1; ///< the neighbouring nodes on the line; −1 is none
        bool visited = false;
    };

    /// The node between two corners, the same one for both squares that share this edge.
    int Node(IVec2 from, IVec2 to, Vec2 place) {
        IVec2 low = glm::min(from, to);
        int edge = 2 * (low.y * (VaelCleanMask::PagesPerAxis * VaelCleanMask::PageCells + 1) + low.x) +
                   (from.x == to.x);
        auto [found, isNew] = byEdge.try_emplace(edge, int(nodes.size()));
        if (isNew) nodes.push_back({place});
        return found->second;
    }

    void Link(int from, int to) {
        (nodes[from].a < 0 ? nodes[from].a : nodes[from].b) = to;
        (nodes[to].a < 0 ? nodes[to].a : nodes[to].b) = from;
    }

    DustContour Follow(int start) {
        DustContour line;
        int at = start;
        for (int before = -1; at >= 0 && !nodes[at].visited;) {
            ContourNode& node = nodes[at];
            node.visited = true;
            line.points.push_back(node.place);
            int next = before >= 0 && node.a == before ? node.b : node.a;
            before = at;
            at = next;
        }
        line.closed = at == start;
        if (line.closed) line.points.push_back(line.points.front());
        return line;
    }

    IVec2 corner; ///< the page's first cell
    std::vector<ContourNode> nodes;
    std::unordered_map<int, int> byEdge;
};

} // namespace

std::vector<DustContour> TraceDustContours(const DustPage& page, int key) {
    constexpr int Pages = VaelCleanMask::PagesPerAxis, Cells = VaelCleanMask::PageCells,
                  Row = VaelCleanMask::PageSize;
    auto eight = [](const uint8_t* dust) {
        uint64_t values;
        std::memcpy(&values, dust, sizeof values);
        return values;
    };
    Tracer tracer(IVec2(key % Pages, key / Pages) * Cells);
    for (int y = 0; y < Cells; y++) {
        const uint8_t* low = &page[y * Row];
        const uint8_t* high = low + Row;
        // Most squares of four cells have more than half of the dust at every corner, or less at every
        // corner. These are skipped, eight at a time.
        for (int group = 0; group < Cells; group += 8) {
            uint64_t corner = eight(low + group);
            uint64_t crossed = (corner ^ eight(low + group + 1)) | (corner ^ eight(high + group)) |
                               (corner ^ eight(high + group + 1));
            for (crossed &= 0x8080808080808080; crossed; crossed &= crossed - 1) {
                int x = group + std::countr_zero(crossed) / 8;
                tracer.AddCell(x, y, {low[x], low[x + 1], high[x + 1], high[x]});
            }
        }
    }
    return tracer.Lines();
}
