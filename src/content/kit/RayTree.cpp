#include "content/kit/RayTree.h"

#include <algorithm>

RayTree::RayTree(std::vector<Triangle> all) : triangles(std::move(all)) {
    nodes.reserve(triangles.size());
    nodes.emplace_back();
    Divide(0, 0, uint32_t(triangles.size()));
}

void RayTree::Divide(uint32_t node, uint32_t first, uint32_t count) {
    Bounds box, middles;
    for (uint32_t i = first; i < first + count; i++) {
        const Triangle& t = triangles[i];
        for (Vec3 corner : {t.a, t.b, t.c}) box.Add(corner);
        middles.Add(t.a + t.b + t.c);
    }
    Vec3 size = middles.Size();
    int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    if (count <= 4 || size[axis] <= 0) {
        nodes[node] = {box, first, count};
        return;
    }
    auto at = triangles.begin() + ptrdiff_t(first);
    std::nth_element(at, at + count / 2, at + count, [&](const Triangle& a, const Triangle& b) {
        return a.a[axis] + a.b[axis] + a.c[axis] < b.a[axis] + b.b[axis] + b.c[axis];
    });
    uint32_t child = uint32_t(nodes.size());
    nodes.resize(nodes.size() + 2);
    nodes[node] = {box, child, 0};
    Divide(child, first, count / 2);
    Divide(child + 1, first + count / 2, count - count / 2);
}

bool RayTree::Cast(Vec3 from, Vec3 direction, float length, Hit& hit) const {
    bool found = false;
    Vec3 slow = 1.0f / direction; // infinite where the ray runs along a side
    uint32_t waiting[64], count = 0;
    waiting[count++] = 0;
    while (count > 0) {
        const Node& node = nodes[waiting[--count]];
        Vec3 a = (node.box.low - from) * slow, b = (node.box.high - from) * slow;
        Vec3 enter = glm::min(a, b), leave = glm::max(a, b);
        if (std::max({enter.x, enter.y, enter.z, 0.0f}) > std::min({leave.x, leave.y, leave.z, length})) continue;
        if (node.count == 0) {
            waiting[count++] = node.first;
            waiting[count++] = node.first + 1;
            continue;
        }
        for (uint32_t i = node.first; i < node.first + node.count; i++) {
            const Triangle& t = triangles[i];
            Vec3 ab = t.b - t.a, ac = t.c - t.a, p = Cross(direction, ac);
            float volume = Dot(ab, p);
            if (volume == 0) continue;
            Vec3 way = from - t.a, q = Cross(way, ab);
            float shareB = Dot(way, p) / volume, shareC = Dot(direction, q) / volume, distance = Dot(ac, q) / volume;
            if (shareB < 0 || shareC < 0 || shareB + shareC > 1 || distance <= 0 || distance >= length) continue;
            length = distance;
            hit = {distance, &t, shareB, shareC, volume < 0};
            found = true;
        }
    }
    return found;
}
