#include "dust/masks/VaelDustPolish.h"

#include "engine/maths/Scalar.h"
#include <algorithm>
#include <array>
#include <span>

namespace {

/// Faint rests of dust become clean, thick dust stays; shares of full dust.
constexpr float WipedBelow = 0.08f, KeptFrom = 0.32f;
constexpr uint8_t Thick = 82; ///< the byte of `KeptFrom`

using Knee = std::array<uint8_t, 256>;
Knee MakeResidueKnee() {
    Knee knee;
    for (int value = 0; value < 256; value++)
        knee[value] =
            uint8_t(RoundHalfEven(float(value) * Smoothstep(WipedBelow, KeptFrom, float(value) / 255)));
    return knee;
}

/// Replaces each cell by the least (or greatest) one under the disc. `none` is the value that changes
/// nothing: it stands for all cells outside the image.
template <class Pick>
void Filter(const std::vector<uint8_t>& from, std::vector<uint8_t>& to, int width, int height,
            std::span<const VaelDustPolish::Row> disc, std::vector<uint8_t>& row, uint8_t none, Pick pick) {
    std::vector<VaelDustPolish::Row> narrowFirst(disc.begin(), disc.end());
    std::sort(narrowFirst.begin(), narrowFirst.end(),
              [](auto& a, auto& b) { return a.max - a.min < b.max - b.min; });
    int reach = 0;
    for (auto& part : disc) reach = std::max({reach, -part.min, part.max});

    std::fill_n(to.begin(), size_t(width) * height, none);
    int padded = width + 2 * reach;
    for (int j = 0; j < height; j++) {
        // Each cell of `row` holds the pick of `span` cells from it on; the span grows from one disc row to
        // the next.
        std::fill_n(row.begin(), padded, none);
        std::copy_n(&from[size_t(j) * width], width, row.begin() + reach);
        int span = 1;
        for (auto& part : narrowFirst) {
            while (span < part.max - part.min + 1) {
                int more = std::min(span, part.max - part.min + 1 - span);
                for (int i = 0; i < padded - more; i++) row[i] = pick(row[i], row[i + more]);
                span += more;
            }
            if (j - part.y < 0 || j - part.y >= height) continue;
            uint8_t* target = &to[size_t(j - part.y) * width];
            const uint8_t* picked = &row[reach + part.min];
            for (int i = 0; i < width; i++) target[i] = pick(target[i], picked[i]);
        }
    }
}

/// A cell and those round it.
constexpr VaelDustPolish::Row Besides[] = {{-1, 0, 0}, {0, -1, 1}, {1, 0, 0}};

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
    return disc;
}

void VaelDustPolish::Begin(int newLeft, int newBottom, int newWidth, int newHeight) {
    left = newLeft, bottom = newBottom, width = newWidth, height = newHeight;
    size_t count = size_t(width) * height;
    for (auto* buffer : {&source, &sound}) buffer->resize(std::max(buffer->size(), count));
}

void VaelDustPolish::Open(const Disc& disc) {
    row.resize(std::max(row.size(), size_t(width + 2 * disc.haloX)));
    auto least = [](uint8_t a, uint8_t b) { return std::min(a, b); };
    auto most = [](uint8_t a, uint8_t b) { return std::max(a, b); };
    // A disc of one cell fits everywhere. Fine lines stay whole then, though the image sees only half of
    // their cells.
    opens = disc.rows.size() > 1 || disc.rows[0].min < disc.rows[0].max;
    if (opens) {
        Filter(source, sound, width, height, disc.rows, row, 255, least);
        Filter(sound, source, width, height, disc.rows, row, 0, most);
    }
    // The disc is made of cells, so that a little of the soft edge of sound dust doesn't fit into it either.
    // One cell more on all sides lets that stay.
    Filter(source, sound, width, height, Besides, row, 0, most);
}

void VaelDustPolish::Polish(int x, int y, int count, uint8_t* dust) const {
    static const Knee knee = MakeResidueKnee();
    auto half = [](int a, int b) { return uint8_t((a + b + 1) / 2); };
    const uint8_t* below = &sound[size_t((y >> 1) - bottom) * width + (x >> 1) - left];
    const uint8_t* above = y & 1 ? below + width : below;
    auto at = [&](int i) { return half(below[i], above[i]); };
    for (int k = 0; k < count; k++) {
        int i = ((x & 1) + k) / 2;
        uint8_t near = (x + k) & 1 ? half(at(i), at(i + 1)) : at(i);
        if (opens) dust[k] = std::min(dust[k], near);
        // The faint side of sound dust's edge is no rest: without it the edge would show its cells.
        if (near < Thick) dust[k] = knee[dust[k]];
    }
}
