#pragma once
#include <cstdint>

namespace engine {

/// What a vertex of the interface's own shader shows. `ui/Default.glsl` reads it.
struct VertexCode {
    enum Kind : uint32_t { Plain, Glyph, Sprite, Texture, Shadow };
    static constexpr uint32_t KindMask = 15;
    /// Colours brighter than 1 are stored divided by 1 + n / `BrightnessSteps`. The code stores n, which is
    /// at most `MostSteps`.
    static constexpr float BrightnessSteps = 32;
    static constexpr float MostSteps = 255;

    /// Only shadows and outlines have an `opacity`, 0 to 255. It is multiplied by that of the text.
    static constexpr uint32_t Make(Kind kind, int layer = 0, uint32_t opacity = 0) {
        return kind | uint32_t(layer) << 4 | opacity << 24;
    }
    static constexpr uint32_t WithBrightness(uint32_t code, uint32_t n) {
        return (code & 0xff00ffff) | n << 16;
    }
};

} // namespace engine
