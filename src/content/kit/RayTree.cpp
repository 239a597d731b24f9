#include "content/kit/RayTree.h"

#include <algorithm>

namespace {
constexpr int Deepest = 60;
}

RayTree::RayTree(std::vector<Triangle> all) : triangles(std::move(all)) {
    nodes.reserve(triangles.size() * 2 + 1);
    nodes.emplace_back();
    Divide(0, 0, uint32_t(triangles.size()), 0);
}

namespace {

float Surface(const Bounds& box) {
    Vec3 size = glm::max(box.Size(), Vec3(0));
    return size.x * size.y + size.y * size.z + size.z * size.x;
}

Vec3 Middle(const RayTree::Triangle& t) { return (t.a + t.b + t.c) / 3.0f; }

} // namespace

void RayTree::Divide(uint32_t node, uint32_t first, uint32_t count, int depth) {
    auto at = triangles.begin() + ptrdiff_t(first), end = at + ptrdiff_t(count);
    Bounds box, middles;
    auto boxOf = [](const Triangle& t) {
        return Bounds{glm::min(t.a, glm::min(t.b, t.c)), glm::max(t.a, glm::max(t.b, t.c))};
    };
    for (auto t = at; t != end; ++t) {
        box.Add(boxOf(*t));
        middles.Add(Middle(*t));
    }

    // Cut where rays will meet the fewest triangles: the larger the surface of a half's box, the more rays
    // hit it.
    constexpr int Slices = 12;
    int bestAxis = -1, bestSlice = 0;
    float best = float(count) * Surface(box);
    auto sliceOf = [&](const Triangle& t, int axis) {
        return std::min(int((Middle(t)[axis] - middles.low[axis]) / middles.Size()[axis] * Slices),
                        Slices - 1);
    };
    for (int axis = 0; axis < 3 && count > 2 && depth < Deepest; axis++) {
        if (middles.Size()[axis] <= 1e-9f) continue;
        struct Slice {
            Bounds box;
            uint32_t count = 0;
        } slices[Slices];
        for (auto t = at; t != end; ++t) {
            Slice& slice = slices[sliceOf(*t, axis)];
            slice.box.Add(boxOf(*t));
            slice.count++;
        }
        float above[Slices] = {};
        Slice sum;
        for (int i = Slices - 1; i > 0; i--) {
            sum.box.Add(slices[i].box);
            sum.count += slices[i].count;
            above[i - 1] = float(sum.count) * Surface(sum.box);
        }
        sum = {};
        for (int i = 0; i + 1 < Slices; i++) {
            sum.box.Add(slices[i].box);
            sum.count += slices[i].count;
            float cost = float(sum.count) * Surface(sum.box) + above[i] + Surface(box);
            if (sum.count > 0 && sum.count < count && cost < best) {
                best = cost;
                bestAxis = axis;
                bestSlice = i;
            }
        }
    }
    if (bestAxis < 0) {
        nodes[node] = {box, first, count};
        return;
    }
    auto cut = std::partition(at, end, [&](const Triangle& t) { return sliceOf(t, bestAxis) <= bestSlice; });
    uint32_t child = uint32_t(nodes.size()), low = uint32_t(cut - at);
    nodes.resize(nodes.size() + 2);
    nodes[node] = {box, child, 0};
    Divide(child, first, low, depth + 1);
    Divide(child + 1, first + low, count - low, depth + 1);
}

bool RayTree::Cast(Vec3 from, Vec3 direction, float length, Hit& hit) const {
    bool found = false;
    Vec3 slow = 1.0f / direction; // infinite on an axis along which the ray doesn't move
    constexpr float Missed = 1e30f;
    auto enter = [&](const Node& node) {
        Vec3 a = (node.box.low - from) * slow, b = (node.box.high - from) * slow;
        Vec3 in = glm::min(a, b), out = glm::max(a, b);
        float first = std::max(std::max(in.x, in.y), std::max(in.z, 0.0f));
        return first <= std::min(std::min(out.x, out.y), std::min(out.z, length)) ? first : Missed;
    };
    struct Waiting {
        uint32_t node;
        float distance;
    } waiting[Deepest + 2];
    int count = 0;
    if (!triangles.empty()) waiting[count++] = {0, 0};
    while (count > 0) {
        auto [index, distance] = waiting[--count];
        if (distance >= length) continue;
        const Node& node = nodes[index];
        if (node.count == 0) { // visit the nearer half first
            Waiting near{node.first, enter(nodes[node.first])},
                far{node.first + 1, enter(nodes[node.first + 1])};
            if (near.distance > far.distance) std::swap(near, far);
            if (far.distance < Missed) waiting[count++] = far;
            if (near.distance < Missed) waiting[count++] = near;
            continue;
        }
        for (uint32_t i = node.first; i < node.first + node.count; i++) {
            const Triangle& t = triangles[i];
            Vec3 ab = t.b - t.a, ac = t.c - t.a, p = Cross(direction, ac);
            float volume = Dot(ab, p);
            if (volume == 0) continue;
            Vec3 way = from - t.a, q = Cross(way, ab);
            float shareB = Dot(way, p) / volume, shareC = Dot(direction, q) / volume,
                  met = Dot(ac, q) / volume;
            if (shareB < 0 || shareC < 0 || shareB + shareC > 1 || met <= 0 || met >= length) continue;
            length = met;
            hit = {met, &t, shareB, shareC, volume < 0};
            found = true;
        }
    }
    return found;
}
