#include "engine/text/GlyphAtlas.h"
#include "engine/core/Time.h"
#include "engine/graphics/TextureArray.h"
#include "engine/tasks/Parallel.h"
#include "engine/text/GlyphField.h"

#include <unordered_map>

namespace engine {
namespace {

constexpr int LayerSize = 1024;

// How many glyphs are made before the clock is read again: enough to keep all cores busy.
constexpr size_t MadeAtOnce = 32;

struct Order {
    const FontFace* face;
    uint32_t glyph;
    GlyphAtlas::Entry* entry;
    GlyphField field;
};

// A row of glyphs of about the same height.
struct Shelf {
    int layer, bottom, height, used;
};

struct State {
    std::unordered_map<uint64_t, GlyphAtlas::Entry> entries;
    std::vector<Order> waiting;
    std::vector<Shelf> shelves;
    int top = 0; // where the last layer's next shelf begins, in texels
    std::shared_ptr<TextureArray> texture = std::make_shared<TextureArray>(
        "glyphs", TextureInfo{.width = LayerSize, .height = LayerSize, .format = TextureFormat::R8});
};
State& Get() {
    static auto* state = new State;
    return *state;
}

Shelf& FindShelf(int width, int height) {
    State& state = Get();
    for (Shelf& shelf : state.shelves) {
        if (shelf.height >= height && shelf.height <= height + height / 4 && shelf.used + width <= LayerSize)
            return shelf;
    }
    int layer = state.texture->Layers() - 1;
    height = (height + 7) / 8 * 8;
    if (state.top + height > LayerSize) {
        if (!state.texture->Grow(++layer + 1))
            throw std::length_error("There are more glyphs than the texture can hold.");
        state.top = 0;
    }
    state.shelves.push_back({layer, state.top, height, 0});
    state.top += height;
    return state.shelves.back();
}

void Store(Order& order) {
    const GlyphField& field = order.field;
    Shelf& shelf = FindShelf(field.width, field.height);
    IVec2 at(shelf.used, shelf.bottom);
    shelf.used += field.width;
    Get().texture->SetTexels<uint8_t>(at.x, at.y, field.width, field.height, field.texels, shelf.layer);
    order.entry->uvLow = Vec2(at) / float(LayerSize);
    order.entry->uvHigh = Vec2(at + IVec2(field.width, field.height)) / float(LayerSize);
    order.entry->layer = shelf.layer;
}

} // namespace

const GlyphAtlas::Entry& GlyphAtlas::Find(const FontFace& face, uint32_t glyph) {
    auto [found, isNew] = Get().entries.try_emplace(uint64_t(face.Number()) << 32 | glyph);
    Entry& entry = found->second;
    if (!isNew) return entry;
    entry.ink = face.ExtentOf(glyph);
    if (entry.ink.low == entry.ink.high) return entry;
    GlyphField frame = GlyphField::Frame(entry.ink);
    entry.low = Vec2(frame.low) / GlyphField::TexelsPerEm;
    entry.high = entry.low + Vec2(frame.width, frame.height) / GlyphField::TexelsPerEm;
    Get().waiting.push_back({&face, glyph, &entry, std::move(frame)});
    return entry;
}

bool GlyphAtlas::Make(double milliseconds) {
    auto& waiting = Get().waiting;
    if (waiting.empty()) return false;
    Stopwatch watch;
    size_t done = 0;
    do {
        size_t count = std::min(MadeAtOnce, waiting.size() - done);
        ParallelFor(count, [&](size_t i) {
            Order& order = waiting[done + i];
            order.field.Draw(*order.face, order.glyph);
        });
        for (size_t i = 0; i < count; i++) Store(waiting[done + i]);
        done += count;
    } while (done < waiting.size() && watch.Milliseconds() < milliseconds);
    waiting.erase(waiting.begin(), waiting.begin() + std::ptrdiff_t(done));
    return true;
}

bool GlyphAtlas::Waiting() { return !Get().waiting.empty(); }
const std::shared_ptr<TextureArray>& GlyphAtlas::Texture() { return Get().texture; }

} // namespace engine
