#include "rules/robots/RobotWays.h"
#include "engine/maths/Scalar.h"

#include <functional>

namespace {

constexpr float Margin = 14;    // metres that the grid extends beyond the beginning and end of the path
constexpr float Look = 0.2f;    // metres between two checks along a straight line
constexpr float FreeWithin = 4; // metres within which to look for a free place
constexpr int Aside[8][2] = {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};

} // namespace

bool RobotWays::Straight(Vec2 from, Vec2 to, Taken taken) {
    int steps = std::max(1, int(std::ceil(Distance(from, to) / Look)));
    for (int i = 1; i <= steps; i++) {
        if (taken(Lerp(from, to, float(i) / float(steps)))) return false;
    }
    return true;
}

std::optional<Vec2> RobotWays::Free(Vec2 at, Taken taken) {
    if (!taken(at)) return at;
    for (float reach = Cell / 2; reach <= FreeWithin; reach += Cell / 2) {
        for (int i = 0; i < 16; i++) {
            float turn = 2 * Pi * float(i) / 16;
            Vec2 there = at + Vec2(std::sin(turn), std::cos(turn)) * reach;
            if (!taken(there)) return there;
        }
    }
    return {};
}

std::vector<Vec2> RobotWays::Find(Vec2 from, Vec2 to, Taken taken) {
    std::optional<Vec2> begin = Free(from, taken), end = Free(to, taken);
    if (!begin || !end) return {};
    std::vector<Vec2> corners;
    if (*begin != from) corners.push_back(*begin);
    if (Straight(*begin, *end, taken)) {
        corners.push_back(*end);
        return corners;
    }
    std::vector<Vec2> cells = Search(*begin, *end, taken);
    if (cells.empty()) return {};
    // Leave out corners: go on to the farthest cell that can be reached in a straight line.
    for (size_t at = cells.size() - 1; at > 0;) {
        size_t next = at - 1;
        for (size_t far = 0; far < next; far++) {
            if (Straight(cells[at], cells[far], taken)) next = far;
        }
        corners.push_back(cells[next]);
        at = next;
    }
    return corners;
}

/// The shortest path over the grid, from its end back to its beginning; empty if there is none.
std::vector<Vec2> RobotWays::Search(Vec2 begin, Vec2 end, Taken taken) {
    low = glm::min(begin, end) - Margin;
    Vec2 size = glm::max(begin, end) + Margin - low;
    width = int(size.x / Cell) + 1;
    height = int(size.y / Cell) + 1;
    nodes.assign(size_t(width) * size_t(height), {});
    open.clear();
    int first = CellAt(begin), last = CellAt(end);
    nodes[size_t(first)].state = Node::Seen;
    open.push_back({Distance(begin, end), first});
    while (!open.empty() && nodes[size_t(last)].state != Node::Closed) {
        std::ranges::pop_heap(open, std::greater<>());
        int cell = open.back().second;
        open.pop_back();
        if (nodes[size_t(cell)].state != Node::Closed) LookRound(cell, last, end, taken);
    }
    if (nodes[size_t(last)].state != Node::Closed) return {};

    std::vector<Vec2> cells{end};
    for (int cell = last; cell != first;) {
        const int* aside = Aside[nodes[size_t(cell)].before];
        cell -= aside[0] + aside[1] * width;
        cells.push_back(cell == first ? begin : PlaceOf(cell));
    }
    return cells;
}

/// Closes a cell, and opens those next to it that are free and not yet reached by a shorter path.
void RobotWays::LookRound(int cell, int last, Vec2 end, Taken taken) {
    Node& node = nodes[size_t(cell)];
    node.state = Node::Closed;
    for (int16_t side = 0; side < 8; side++) {
        int x = cell % width + Aside[side][0], y = cell / width + Aside[side][1];
        if (x < 0 || y < 0 || x >= width || y >= height) continue;
        int there = x + y * width;
        Node& next = nodes[size_t(there)];
        if (next.state == Node::Closed || next.state == Node::Blocked) continue;
        if (next.state == Node::Unknown && there != last && taken(PlaceOf(there))) {
            next.state = Node::Blocked;
            continue;
        }
        float way = node.way + Cell * (side % 2 ? 1.4142135f : 1);
        if (next.state == Node::Seen && way >= next.way) continue;
        next = {way, side, Node::Seen};
        open.push_back({way + Distance(PlaceOf(there), end), there});
        std::ranges::push_heap(open, std::greater<>());
    }
}

int RobotWays::CellAt(Vec2 at) const {
    return RoundToInt((at.x - low.x) / Cell) + RoundToInt((at.y - low.y) / Cell) * width;
}
Vec2 RobotWays::PlaceOf(int cell) const {
    return low + Vec2(float(cell % width), float(cell / width)) * Cell;
}
