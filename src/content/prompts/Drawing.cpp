#include "content/prompts/Drawing.h"
#include "engine/core/Unicode.h"
#include "engine/text/Font.h"
#include "engine/text/GlyphField.h"

namespace {

std::vector<ShapedGlyph> Shape(const FontFace& face, std::string_view text) {
    std::u32string characters;
    while (!text.empty()) characters += TakeCharacter(text);
    std::vector<ShapedGlyph> glyphs;
    face.Shape(characters, glyphs);
    return glyphs;
}

const FontFace* Letters() {
    static const std::shared_ptr<Font> font = Font::Load("Outfit Bold SDF");
    return font ? &font->Face() : nullptr;
}

float Width(const std::vector<ShapedGlyph>& glyphs) {
    float width = 0;
    for (const ShapedGlyph& glyph : glyphs) width += glyph.advance;
    return width;
}

/// How many texels a place in a glyph's field is outside the glyph. Inside, that is below 0.
float Outside(const GlyphField& field, Vec2 texel) {
    Vec2 at =
        glm::clamp(texel - 0.5f, Vec2(0), Vec2(float(field.width) - 1.001f, float(field.height) - 1.001f));
    int x = int(at.x), y = int(at.y);
    auto value = [&](int i, int j) { return float(field.texels[size_t((y + j) * field.width + x + i)]); };
    float share = at.x - float(x);
    float edge =
        Lerp(Lerp(value(0, 0), value(1, 0), share), Lerp(value(0, 1), value(1, 1), share), at.y - float(y));
    return (128 - edge) * (float(GlyphField::Reach) / 128);
}

} // namespace

float Drawing::TextWidth(std::string_view text, float capHeight) {
    const FontFace* face = Letters();
    return face ? Width(Shape(*face, text)) * capHeight / face->CapHeight() : 0;
}

void Drawing::Write(std::string_view text, Vec2 middle, float capHeight, Colour colour) {
    const FontFace* face = Letters();
    if (!face) return;
    float em = capHeight / face->CapHeight(), texel = em / GlyphField::TexelsPerEm;
    auto glyphs = Shape(*face, text);
    Vec2 pen = middle - Vec2(Width(glyphs) * em, capHeight) * 0.5f;
    for (const ShapedGlyph& glyph : glyphs) {
        GlyphField field = GlyphField::Frame(face->ExtentOf(glyph.glyph));
        field.Draw(*face, glyph.glyph);
        Vec2 corner = pen + glyph.offset * em + Vec2(field.low) * texel;
        Vec2 end = corner + Vec2(float(field.width), float(field.height)) * texel;
        if (field.width > 1 && field.height > 1)
            Fill([&](Vec2 p) { return Outside(field, (p - corner) / texel) * texel; }, colour, corner, end);
        pen.x += glyph.advance * em;
    }
}

void Drawing::Cover(int x, int y, Colour colour, float share) {
    float alpha = colour.a * share;
    if (alpha <= 0) return;
    Colour below = picture.At(x, y);
    float all = alpha + below.a * (1 - alpha);
    picture.Set(x, y, Lerp(below, colour, alpha / all).WithAlpha(all));
}
