#include "engine/ui/Text.h"
#include "engine/maths/Scalar.h"
#include "engine/text/Font.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/GlyphField.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/VertexCode.h"

#include <utility>

namespace engine {
namespace {

// How far a glyph's distance field reaches from its edge, in texels: a tenth of an em. The lengths in
// `TextShadow` and `TextOutline` are multiples of it.
constexpr float Reach = GlyphField::Reach;

constexpr float ReadablePixels = 10; // per em; smaller letters grow if they have room
constexpr float BoldTexels = 1.3f;   // added on each side of a stroke
constexpr float ItalicSlant = 0.2f;

std::vector<Ref<Text>>& Incomplete() {
    static auto* texts = new std::vector<Ref<Text>>;
    return *texts;
}

} // namespace

// How to draw all letters once: as the shadow, the outline or the text itself.
struct Text::Layer {
    std::optional<Colour> colour;   // none to use the text's own colour, tags and gradient
    Vec2 offset{0};                 // in ems
    float fatter = 0, softness = 0; // in texels
};

void Text::SetText(std::string_view value) {
    if (text == value) return;
    text = value;
    Touch();
}

void Text::SetNumber(std::string_view pattern, double value) { SetText(FillNumber(pattern, value)); }

void Text::SetStyle(const TextStyle& value) {
    if (style == value) return;
    style = value;
    Touch();
}

void Text::Touch() {
    laidOut = false;
    preferredRevision = Unmeasured;
    Redraw();
}

TextStyle Text::Shown() const {
    // Small letters are enlarged to a readable size down to this scale of their element. Below it, they
    // shrink with the element, so that it can pop up or shrink away.
    constexpr float LeastScale = 0.5f;
    TextStyle shown = style;
    const Canvas* canvas = GetElement().GetCanvas();
    if (!canvas || canvas->Root().InWorld()) return shown;
    float scale = Clamp(Length(GetElement().ToCanvas().y), LeastScale, 1.0f) * canvas->ScaleFactor();
    shown.least = ReadablePixels / scale;
    return shown;
}

float Text::PreferredWidth() const {
    TextStyle shown = Shown();
    if (preferredRevision != Font::Revision() || preferredLeast != shown.least) {
        preferredRevision = Font::Revision();
        preferredLeast = shown.least;
        preferredWidth = MeasureText(text, shown).x;
    }
    return preferredWidth;
}

void Text::SetShadow(std::optional<TextShadow> value) {
    if (shadow == value) return;
    shadow = value;
    Redraw();
}

void Text::SetOutline(std::optional<TextOutline> value) {
    if (outline == value) return;
    outline = value;
    Redraw();
}

void Text::SetGradient(const Colour& topLeft, const Colour& topRight, const Colour& bottomLeft,
                       const Colour& bottomRight) {
    std::array<Colour, 4> value{topLeft, topRight, bottomLeft, bottomRight};
    if (gradient == value) return;
    gradient = value;
    Redraw();
}

const TextLayout& Text::Layout() const {
    Vec2 box = GetElement().RectSize();
    TextStyle shown = Shown();
    if (!laidOut || layoutBox != box || layoutRevision != Font::Revision() || layoutLeast != shown.least) {
        layout = LayOutText(text, shown, box);
        layoutBox = box;
        layoutLeast = shown.least;
        layoutRevision = Font::Revision();
        laidOut = true;
    }
    return layout;
}

void Text::RedrawIncomplete() {
    for (Ref<Text>& label : std::exchange(Incomplete(), {})) {
        if (label) label->Redraw();
    }
}

// Drawing

Colour Text::GradientAt(Vec2 share) const {
    const auto& g = *gradient;
    return Lerp(Lerp(g[2], g[3], share.x), Lerp(g[0], g[1], share.x), share.y);
}

void Text::Fill(GraphicMesh& mesh) {
    const TextLayout& letters = Layout();
    size_t layers = 1 + (shadow ? 1 : 0) + (outline ? 1 : 0);
    mesh.vertices.reserve(letters.glyphs.size() * 4 * layers);
    mesh.indices.reserve(letters.glyphs.size() * 6 * layers);
    float outlineTexels = outline ? outline->width * Reach : 0;
    if (shadow) {
        AddLayer(mesh, {shadow->colour, shadow->offset * (Reach / GlyphField::TexelsPerEm),
                        shadow->dilate * Reach, shadow->softness * Reach});
    }
    if (outline) AddLayer(mesh, {outline->colour, Vec2(0), outlineTexels, 0});
    AddLayer(mesh, {});
    for (const TextLayout::Glyph& glyph : letters.glyphs) {
        const GlyphAtlas::Entry& entry = GlyphAtlas::Find(*glyph.face, glyph.glyph);
        if (entry.layer >= 0 || entry.ink.low == entry.ink.high) continue;
        Incomplete().push_back(this);
        return;
    }
}

void Text::AddLayer(GraphicMesh& mesh, const Layer& layer) const {
    engine::Rect rect = Rect();
    Vec2 topLeft(rect.x, rect.Top());
    float capital = style.font ? style.font->Face().CapHeight() : 1;
    for (const TextLayout::Glyph& glyph : layout.glyphs) {
        const GlyphAtlas::Entry& entry = GlyphAtlas::Find(*glyph.face, glyph.glyph);
        if (entry.layer < 0) continue;
        Colour colour = GetColour();
        if (glyph.coloured) {
            colour = Colour::Bytes(int(glyph.colour & 255), int(glyph.colour >> 8 & 255),
                                   int(glyph.colour >> 16 & 255), int(GetColour().a * 255 + 0.5f));
        }
        colour.a *= float(glyph.colour >> 24) / 255;
        auto code = VertexCode::Make(VertexCode::Glyph, entry.layer);
        if (layer.colour) {
            code = VertexCode::Make(VertexCode::Shadow, entry.layer, ColourBytes(*layer.colour) >> 24);
            colour = layer.colour->WithAlpha(colour.a);
        }

        Vec2 origin = topLeft + glyph.origin + layer.offset * glyph.size;
        // The shadow's offset from its letter, in uv coordinates. Through a faded letter one should see no
        // shadow, so the shader hides the part of the shadow that lies behind the letter.
        Vec2 toLetter = layer.offset * (entry.uvHigh - entry.uvLow) / (entry.high - entry.low);
        Vec4 extra(layer.fatter + (glyph.bold ? BoldTexels : 0), layer.softness, toLetter);
        uint32_t first = mesh.Count();
        for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
            Vec2 inEms = entry.low + (entry.high - entry.low) * corner;
            Colour shown = colour;
            if (gradient && !layer.colour) {
                shown = colour * GradientAt({corner.x, Clamp01(inEms.y / capital)});
            }
            if (glyph.italic) inEms.x += inEms.y * ItalicSlant;
            mesh.vertices.push_back({Vec3(origin + inEms * glyph.size, 0),
                                     entry.uvLow + (entry.uvHigh - entry.uvLow) * corner, extra,
                                     ColourBytes(shown), code});
        }
        mesh.AddTriangle(first, first + 1, first + 2);
        mesh.AddTriangle(first, first + 2, first + 3);
    }
}

} // namespace engine
