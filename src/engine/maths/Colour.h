#pragma once
#include "engine/maths/Vector.h"
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// A colour as shown on a screen (sRGB), each part normally 0 to 1. To light a scene, the renderer converts
/// it to linear light.
struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr Colour Bytes(int r, int g, int b, int a = 255) {
        return {float(r) / 255, float(g) / 255, float(b) / 255, float(a) / 255};
    }
    /// Reads "#RGB", "#RGBA", "#RRGGBB" or "#RRGGBBAA". Returns nothing for any other text.
    static std::optional<Colour> Parse(std::string_view text);
    static Colour Hsv(float hue, float saturation, float value); ///< hue 0 to 1
    Vec3 ToHsv() const;

    Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    Colour operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    Colour operator*(Colour o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    Colour operator+(Colour o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    /// Ignores rounding errors.
    bool operator==(const Colour& o) const;

    Vec4 Linear() const; ///< for light calculations; alpha is kept
    static Colour FromLinear(Vec4 linear);
    Vec4 Vector() const { return {r, g, b, a}; }
};

/// Packs a colour into one number: red in the lowest byte, alpha in the highest. Each part is clamped to
/// 0..1.
uint32_t ColourBytes(const Colour& colour);
Colour Lerp(Colour a, Colour b, float t);
float ToLinear(float shown);
float ToShown(float linear);

} // namespace engine
