#include "world/dust/masks/VaelDustPolish.h"
#include "engine/maths/Scalar.h"
#include <algorithm>
#include <array>
#include <cstring>

namespace {

/// Shares of full dust. From the second on, dust counts as thick. Away from thick dust, remains below the
/// first are wiped away, and those between the two are thinned.
constexpr float WipedBelow = 0.08f, KeptFrom = 0.32f;
constexpr uint8_t Thick = 82; ///< `KeptFrom` as a cell's byte

using Knee = std::array<uint8_t, 256>;
Knee MakeResidueKnee() {
    Knee knee;
    for (int value = 0; value < 256; value++)
        knee[value] =
            uint8_t(RoundHalfEven(float(value) * Smoothstep(WipedBelow, KeptFrom, float(value) / 255)));
    return knee;
}

/// A cell and its four neighbours.
constexpr VaelDustPolish::Row Besides[] = {{-1, 0, 0}, {1, 0, 0}, {0, -1, 1}};

} // namespace

VaelDustPolish::Disc VaelDustPolish::Kernel(Vec3 stepX, Vec3 stepY, float radius) {
    float skew = Dot(stepX, stepY), xx = LengthSquared(stepX);
    float yy = std::max(LengthSquared(stepY) - skew * skew / xx, 1e-10f);
    Disc disc;
    int reach = int(std::ceil(radius / std::sqrt(yy)));
    for (int y = -reach; y <= reach; y++) {
        float rest = radius * radius - yy * float(y * y);
        if (rest < 0) continue;
        float centre = -skew * float(y) / xx, half = std::sqrt(rest / xx);
        Row row{y, int(std::ceil(centre - half)), int(std::floor(centre + half))};
        if (row.min > row.max) continue;
        disc.rows.push_back(row);
        disc.haloX = std::max(disc.haloX, 2 * std::max(std::abs(row.min), std::abs(row.max)) + 3);
        disc.haloY = std::max(disc.haloY, 2 * std::abs(y) + 3);
    }
    std::sort(disc.rows.begin(), disc.rows.end(),
              [](const Row& a, const Row& b) { return a.max - a.min < b.max - b.min; });
    return disc;
}

void VaelDustPolish::Begin(int newLeft, int newBottom, int newWidth, int newHeight) {
    left = newLeft;
    bottom = newBottom;
    width = newWidth;
    height = newHeight;
    size_t count = size_t(width) * height;
    for (auto* buffer : {&source, &sound, &window, &wider}) buffer->resize(std::max(buffer->size(), count));
}

/// Sets each cell of the result to the least (or greatest, as `pick` says) cell under the disc. `none` is a
/// value that `pick` never prefers. The image is treated as one long row, so cells near its left and right
/// edges are mixed with those on the opposite side.
template <class Pick>
void VaelDustPolish::Filter(const Bytes& image, Bytes& result, std::span<const Row> disc, uint8_t none,
                            Pick pick) {
    int count = width * height, span = 1;
    const uint8_t* from = image.data(); // each cell holds the pick of itself and the next `span` - 1
    uint8_t *to = result.data(), *next = window.data(), *other = wider.data();
    std::fill_n(to, count, none);
    for (const Row& row : disc) {
        while (span < row.max - row.min + 1) {
            int more = std::min(span, row.max - row.min + 1 - span);
            for (int i = 0; i < count - more; i++) next[i] = pick(from[i], from[i + more]);
            from = next;
            std::swap(next, other);
            span += more;
        }
        int shift = row.y * width + row.min, last = std::min(count, count - shift);
        for (int i = std::max(0, -shift); i < last; i++) to[i] = pick(to[i], from[i + shift]);
    }
}

void VaelDustPolish::Open(const Disc& disc) {
    auto least = [](uint8_t a, uint8_t b) { return std::min(a, b); };
    auto most = [](uint8_t a, uint8_t b) { return std::max(a, b); };
    // A disc of one cell fits everywhere, so it finds no crumbs. `Polish` then doesn't lower the dust to the
    // image, which has only every second cell and could miss fine lines of dust.
    opens = disc.rows.size() > 1 || disc.rows[0].min < disc.rows[0].max;
    if (opens) {
        Filter(source, sound, disc.rows, 255, least);
        Filter(sound, source, disc.rows, 0, most);
    }
    // The disc consists of whole cells, so it doesn't quite fit into the soft edge of dust that should stay.
    // Growing the result by a cell on each side keeps that edge.
    Filter(source, sound, Besides, 0, most);
}

void VaelDustPolish::Polish(int x, int y, int count, uint8_t* dust) const {
    static const Knee knee = MakeResidueKnee();
    auto half = [](int a, int b) { return uint8_t((a + b + 1) / 2); };
    const uint8_t* below = &sound[size_t((y >> 1) - bottom) * width + (x >> 1) - left];
    const uint8_t* above = y & 1 ? below + width : below;
    uint8_t cells[LongestRun / 2 + 3];
    uint16_t pairs[LongestRun / 2 + 2]; // each cell of the image, then the value half-way to the next
    int last = ((x & 1) + count) / 2;
    for (int i = 0; i <= last + 1; i++) cells[i] = half(below[i], above[i]);
    for (int i = 0; i <= last; i++) pairs[i] = uint16_t(cells[i] | half(cells[i], cells[i + 1]) << 8);
    const uint8_t* near = reinterpret_cast<const uint8_t*>(pairs) + (x & 1);

    if (opens) {
        for (int k = 0; k < count; k++) dust[k] = std::min(dust[k], near[k]);
    }
    // Faint dust beside thick dust stays: it is a soft edge, and without it the single cells would show.
    for (int k = 0; k < count; k++) {
        uint64_t eight = 0; // most runs are clean or untouched: skip eight such cells at once
        if (k + 8 <= count) std::memcpy(&eight, dust + k, 8);
        if (k + 8 <= count && (eight == 0 || eight == ~uint64_t(0)))
            k += 7;
        else if (near[k] < Thick)
            dust[k] = knee[dust[k]];
    }
}
