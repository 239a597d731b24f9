#include "world/dust/masks/MoonDust.h"
#include "engine/maths/Scalar.h"
#include "rules/places/CubeSphere.h"
#include "world/ground/WorldChunk.h"

template <class Read> float MoonDust::At(Vec3 direction, Read read) const {
    ChunkPoint place = grid.At(direction);
    const WorldChunk& chunk = *chunks[grid.Id(place.chunk)];
    return chunk.cleaning.mask ? read(*chunk.cleaning.mask, place.local.x, place.local.y)
                               : FarRemaining(chunk, place.local.x, place.local.y);
}

float MoonDust::Remaining(Vec3 direction) const {
    return At(direction, [](const VaelCleanMask& mask, float u, float v) { return mask.Sample(u, v); });
}
float MoonDust::RawRemaining(Vec3 direction) const {
    return At(direction, [](const VaelCleanMask& mask, float u, float v) { return mask.SampleRaw(u, v); });
}
float MoonDust::ShownRemaining(Vec3 direction, double now) const {
    return At(direction,
              [&](const VaelCleanMask& mask, float u, float v) { return mask.SampleVisual(u, v, now); });
}

float MoonDust::SharedRemaining(Vec3 direction) const {
    float least = 1;
    for (int id : Near(direction, 0.02f)) {
        const WorldChunk& chunk = *chunks[id];
        if (!chunk.cleaning.mask) continue;
        ChunkAddress address = grid.Address(id);
        Vec2 place = FaceUV(direction, address.face).value_or(Vec2(0)) * float(grid.perFace);
        least = std::min(least,
                         chunk.cleaning.mask->Sample(place.x - float(address.x), place.y - float(address.y)));
    }
    return least;
}

float MoonDust::FarRemaining(const WorldChunk& chunk, float u, float v) {
    if (!chunk.cleaning.coarseDust) return 1;
    constexpr int Last = CoarseDustSide - 1;
    float x = Clamp01(u) * Last, y = Clamp01(v) * Last;
    int x0 = int(x), x1 = std::min(x0 + 1, Last), y0 = int(y), y1 = std::min(y0 + 1, Last);
    auto row = [&](int j) {
        const uint8_t* cells = &(*chunk.cleaning.coarseDust)[j * (Last + 1)];
        return Lerp(cells[x0], cells[x1], x - float(x0));
    };
    return Lerp(row(y0), row(y1), y - float(y0)) / 255;
}

std::vector<int> MoonDust::Near(Vec3 direction, float metres) const {
    std::vector<int> near;
    int n = grid.perFace;
    for (int face = 0; face < 6; face++) {
        std::optional<Vec2> uv = FaceUV(direction, face);
        if (!uv) continue;
        Vec2 onFace = *uv * 2.0f - 1.0f;
        if (Dot(onFace, onFace) > 3) continue; // beyond the face's corners
        // A distance on the ground is longer on the cube, by a factor of at most the square of the place's
        // distance from the cube's centre.
        float reach = metres / radius * (1 + Dot(onFace, onFace)) * 0.51f;
        Vec2 low = (*uv - reach) * float(n), high = (*uv + reach) * float(n);
        if (high.x < 0 || high.y < 0 || low.x > float(n) || low.y > float(n)) continue;
        for (int y = std::max(0, FloorToInt(low.y)); y <= std::min(n - 1, FloorToInt(high.y)); y++) {
            for (int x = std::max(0, FloorToInt(low.x)); x <= std::min(n - 1, FloorToInt(high.x)); x++)
                near.push_back(grid.Id({face, x, y}));
        }
    }
    return near;
}
