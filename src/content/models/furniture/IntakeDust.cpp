#include "content/models/furniture/Furniture.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "play/capsules/stations/IntakeDustData.h"

#include <cmath>

namespace {

// Metres from the heap's back to its front, and the radius of the mouth's lower corners.
constexpr float Deep = 0.66f, Round = 0.3f;
constexpr float Sunk = 0.015f; // how far the heap reaches into the mouth's floor and walls
constexpr float Wide = 1.04f + 2 * Sunk;
constexpr int Columns = 25, Rows = 17;
const Vec3 Ring(0, 0.64f, 0.05f);

float Floor(float x) {
    float radius = Round + Sunk, beyond = std::max(std::abs(x) - (Wide / 2 - radius), 0.0f);
    return Round - std::sqrt(std::max(radius * radius - beyond * beyond, 0.0f));
}

void AddHeap(IntakeDustData& dust) {
    dust.columns = Columns;
    dust.rows = Rows;
    dust.pourAt = Deep * 0.45f;
    for (int row = 0; row < Rows; row++) {
        for (int column = 0; column < Columns; column++) {
            // Columns are closer together at the sides, where the floor turns up.
            float x = std::sin((float(column) / (Columns - 1) - 0.5f) * Pi) * Wide / 2;
            float z = float(row) / (Rows - 1) * Deep;
            float floor = Floor(x), grain = 0.012f * std::sin(x * 31 + z * 17) * std::cos(z * 41 - x * 13);
            float side = 1 - 0.35f * std::pow(std::abs(x) / (Wide / 2), 2.0f);
            float full = Lerp(0.52f, 0.1f, Smoothstep(0.15f, 1, z / Deep)) * side + grain;
            // While the dust is sucked away, the heap first gets a hollow below the ring of the suction pipe,
            // then becomes a tongue.
            float toRing = std::exp(-(x * x) / 0.05f);
            float pulled = full * 0.72f - 0.14f * toRing * (1 - z / Deep);
            float tongue = 0.22f * toRing * (1 - 0.6f * z / Deep) + grain;
            float away = std::hypot(x, z - dust.pourAt);
            dust.heap.push_back({x, z, floor, full, pulled, tongue, -0.62f * away + grain});
        }
    }
    for (int i = 0; i < 9; i++) dust.pourTips.push_back(0.13f + 0.055f * float(i));
    dust.emptying.keys = {{128, 0}, {148, 1}, {166, 2}, {181, 3}};
    dust.flow.keys = {{126, 0}, {150, 0.35f}, {182, 1.1f}};
}

void AddEffects(IntakeDustData& dust) {
    dust.ring = Ring;
    dust.effects = {124, 132, 172, 184};
    dust.swirls = {{0.42f, 0.16f, 0.42f, 3, 1.4f, -0.07f, 0.5f}, {0.3f, 0.12f, 0.3f, 2, 2.1f, -0.11f, 0.7f}};
    for (int i = 0; i < 4; i++) {
        float side = i % 2 ? 1.0f : -1.0f, start = 128 + 9 * float(i);
        dust.streaks.push_back({{{side * 0.4f, 0.15f + 0.1f * float(i), 0.62f},
                                 {side * 0.34f, 0.42f, 0.4f},
                                 {side * 0.1f, 0.7f, 0.2f},
                                 Ring},
                                {{{start, 0}, {start + 9, 1}}},
                                {{{start + 4, 0}, {start + 14, 1}}},
                                0.012f});
    }
    for (int i = 0; i < 14; i++) {
        float spread = std::fmod(float(i) * 0.618f, 1.0f), x = (spread - 0.5f) * 0.8f,
              start = 127 + 3.4f * float(i);
        dust.clumps.push_back(
            {start,
             start + 13,
             {{x, 0.16f, 0.5f - 0.3f * spread}, {x * 0.8f, 0.36f, 0.4f}, {x * 0.3f, 0.6f, 0.2f}, Ring},
             0.035f + 0.03f * spread});
    }
}

} // namespace

void RegisterIntakeDust() {
    Resources::Register<IntakeDustData>(IntakeDust, [] {
        auto dust = std::make_shared<IntakeDustData>();
        AddHeap(*dust);
        AddEffects(*dust);
        return dust;
    });
}
