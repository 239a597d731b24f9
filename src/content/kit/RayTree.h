#pragma once
#include "Game.h"

#include "engine/maths/Bounds.h"
#include <cstdint>
#include <vector>

/// Triangles sorted so that the first one that a ray hits is found quickly: for the light baked into models,
/// and for drawing icons.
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
        // A range of triangles. An inner node has a `count` of 0, and `first` is the first of its two child
        // nodes.
        uint32_t first, count;
    };
    void Divide(uint32_t node, uint32_t first, uint32_t count, int depth);

    std::vector<Triangle> triangles;
    std::vector<Node> nodes;
};
