#pragma once
#include "Game.h"

#include "engine/maths/Bounds.h"
#include <cstdint>
#include <vector>

/// Triangles sorted so that a ray quickly finds the nearest one: for the shading of corners, and for icons.
class RayTree {
public:
    struct Triangle {
        Vec3 a, b, c;
        uint32_t id; ///< the caller's own number
    };
    struct Hit {
        float distance;
        const Triangle* triangle;
        float b, c; ///< the weights of the corners b and c
        bool back;  ///< hit from behind
    };

    explicit RayTree(std::vector<Triangle> triangles);
    /// The nearest hit within `length` metres; `direction` has length 1.
    bool Cast(Vec3 from, Vec3 direction, float length, Hit& hit) const;

private:
    struct Node {
        Bounds box;
        uint32_t first, count; // triangles; of an inner node: 0, and the first of two child nodes
    };
    void Divide(uint32_t node, uint32_t first, uint32_t count, int depth);

    std::vector<Triangle> triangles;
    std::vector<Node> nodes;
};
