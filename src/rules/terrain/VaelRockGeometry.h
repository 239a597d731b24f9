#pragma once
#include "Game.h"
#include "engine/graphics/MeshData.h"

/// Makes the mesh of a faceted boulder from a seed.
struct VaelRockGeometry {
    /// A rock about 2 m wide and 1.7 m high that stands on y = 0. It has 80 facets, or 320 with more than one
    /// subdivision. Each seed gives a different shape.
    static MeshData Create(int32_t seed, int subdivisions);
};
