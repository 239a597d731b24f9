#include "rules/leisure/BoardLine.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

static constexpr float Rim = 1.5f; // pixels from full ink to none

PixelBox PixelBox::Common(const PixelBox& other) const {
    return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
            std::min(top, other.top)};
}

void PixelBox::Add(const PixelBox& other) {
    if (other.Empty()) return;
    if (Empty()) {
        *this = other;
        return;
    }
    left = std::min(left, other.left);
    bottom = std::min(bottom, other.bottom);
    right = std::max(right, other.right);
    top = std::max(top, other.top);
}

void PixelBoxes::Add(const PixelBox& box) {
    constexpr size_t Most = 256;
    if (box.Empty()) return;
    if (boxes.size() >= Most) { // keeps the list short if `Take` is never called
        for (const PixelBox& other : boxes) boxes[0].Add(other);
        boxes.resize(1);
    }
    if (!boxes.empty()) {
        PixelBox both = boxes.back();
        both.Add(box);
        if (both.Area() * 2 <= (boxes.back().Area() + box.Area()) * 3) {
            boxes.back() = both;
            return;
        }
    }
    boxes.push_back(box);
}

void BoardLine::AddTo(PixelBoxes& boxes) const {
    constexpr float Step = 128;
    int steps = 1 + int(Distance(from, to) / Step);
    for (int i = 0; i < steps; i++) {
        auto at = [&](int step) { return from + (to - from) * (float(step) / float(steps)); };
        boxes.Add(BoardLine{at(i), at(i + 1), radius}.Box());
    }
}

PixelBox BoardLine::Box() const {
    float reach = radius + Rim;
    return {int(std::floor(std::min(from.x, to.x) - reach)), int(std::floor(std::min(from.y, to.y) - reach)),
            int(std::ceil(std::max(from.x, to.x) + reach)), int(std::ceil(std::max(from.y, to.y) + reach))};
}

float BoardLine::Cover(Vec2 pixel) const {
    Vec2 way = to - from, off = pixel - from;
    float length = Dot(way, way), along = length > 0 ? Clamp01(Dot(off, way) / length) : 0;
    return Clamp01((radius - Length(off - way * along)) / Rim + 0.5f);
}

Vec2 BoardLine::Across(float row, float thickness) const {
    constexpr float Nowhere = std::numeric_limits<float>::max();
    Vec2 span(Nowhere, -Nowhere);
    auto add = [&](float x) { span = {std::min(span.x, x), std::max(span.y, x)}; };
    for (Vec2 end : {from, to}) {
        float above = row - end.y, half = thickness * thickness - above * above;
        if (half >= 0) {
            add(end.x - std::sqrt(half));
            add(end.x + std::sqrt(half));
        }
    }
    Vec2 way = to - from;
    if (std::abs(way.y) < 1e-3f) return span; // a level line: its round ends already give the whole span
    Vec2 side = Vec2(-way.y, way.x) * (thickness / Length(way));
    for (Vec2 start : {from + side, from - side}) {
        float along = (row - start.y) / way.y;
        if (along >= 0 && along <= 1) add(start.x + way.x * along);
    }
    return span;
}

void BoardLine::Draw(Picture& picture, const PixelBox& within, const Ink& ink,
                     const BoardLine* before) const {
    PixelBox box = Box().Common(within).Common({0, 0, picture.width, picture.height});
    const std::array<uint8_t, 4> full{ink[0], ink[1], ink[2], 255};
    uint32_t filled = 0;
    std::memcpy(&filled, full.data(), sizeof filled);

    for (int y = box.bottom; y < box.top; y++) {
        float row = float(y) + 0.5f;
        auto pixel = [&](float x) {
            return Clamp(int(std::floor(Clamp(x, -1e6f, 1e6f))), box.left, box.right);
        };
        Vec2 outer = Across(row, radius + Rim), inner = Across(row, radius - Rim / 2);
        if (outer.x > outer.y) continue;
        int start = pixel(outer.x), end = pixel(outer.y + 1);
        int solid = end, solidEnd = end; // the fully inked pixels, inside the rim
        if (radius > Rim / 2 && inner.x < inner.y) {
            solid = pixel(inner.x + 0.5f);
            solidEnd = std::max(pixel(inner.y + 0.5f), solid);
        }
        uint8_t* bytes = picture.bytes.data() + size_t(y) * size_t(picture.width) * 4;
        auto blend = [&](int first, int last) {
            for (int x = first; x < last; x++) {
                Vec2 here(float(x) + 0.5f, row);
                float cover = Cover(here), known = before ? before->Cover(here) : 0;
                if (cover <= known) continue;
                float share = known > 0 ? 1 - (1 - cover) / (1 - known) : cover;
                for (size_t i = 0; i < 3; i++) {
                    uint8_t& value = bytes[size_t(x) * 4 + i];
                    value = uint8_t(float(value) + (float(ink[i]) - float(value)) * share + 0.5f);
                }
            }
        };
        blend(start, solid);
        auto* row32 = reinterpret_cast<uint32_t*>(bytes);
        std::fill(row32 + solid, row32 + solidEnd, filled);
        blend(solidEnd, end);
    }
}
