#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// The noise that the ground's shapes use, seeded and from 0 to 1: random values at the points of a unit
/// lattice, smoothly blended between them.
struct TerrainNoise {
    /// Values at the corners of a lattice cell, times 2^24 − 1. The digits stand for x, y and z: 0 is the
    /// lower end, 1 the upper one.
    template <class Float> struct Corners { Float v000, v100, v010, v110, v001, v101, v011, v111; };

    /// Keeps the corner values of the last lattice cell. Callers that move slowly through one noise then
    /// needn't work them out again. Each caller needs a `Cell` of its own.
    struct Cell {
        int32_t x = 0, y = 0, z = 0, seed = 0;
        bool known = false;
        Corners<float> corners;
    };

    /// Eight noises at once, each with its own place and seed, in less time than one after the other.
    struct Batch {
        static constexpr int Size = 8;
        float x[Size], y[Size], z[Size];
        int32_t seed[Size];

        void Set(int i, Vec3 point, int32_t noiseSeed) {
            x[i] = point.x;
            y[i] = point.y;
            z[i] = point.z;
            seed[i] = noiseSeed;
        }
    };

    static float At(Vec3 point, int32_t seed) { return At(point.x, point.y, point.z, seed); }
    static float At(float x, float y, float z, int32_t seed);
    /// The same value with the help of a cell, which may be null.
    static float At(Vec3 point, int32_t seed, Cell* cell);
    static void At(const Batch& batch, float* noises);

    static uint32_t Hash(int32_t x, int32_t y, int32_t z, int32_t seed);
    /// A hash as a value from 0 to 1, both included.
    static float Unit(uint32_t hash) { return float(hash & 0xFFFFFF) / 16777215; }
};
