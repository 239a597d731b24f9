#include "engine/text/FontFace.h"

#include <atomic>
#include <cmath>
#include <harfbuzz/hb-ot.h>
#include <harfbuzz/hb.h>

#if !HB_VERSION_ATLEAST(7, 0, 0) // Debian 12's version has `hb_font_draw_glyph` under an older name
#define hb_font_draw_glyph hb_font_get_glyph_shape
#endif

namespace engine {
namespace {

// Units per em in the font library's results, whatever the font file uses.
constexpr int Em = 65536;
constexpr float FromUnits = 1.0f / Em;

// How far a straight piece may lie from its curve, in ems.
constexpr float Flatness = 1 / 2700.0f;

// Collects the outlines that the font library reports, with curves cut into straight pieces.
struct OutlineMaker {
    FontFace::Outline outline;
    Vec2 at{0};

    void Start(Vec2 to) {
        outline.push_back({to});
        at = to;
    }
    void Line(Vec2 to) {
        if (to != at) outline.back().push_back(to);
        at = to;
    }
    // A curve that is at most `stray` from its chord needs about √(stray / Flatness) pieces.
    template <class F> void Curve(Vec2 to, float stray, F&& point) {
        int pieces = std::max(1, int(std::ceil(std::sqrt(stray / Flatness))));
        for (int i = 1; i < pieces; i++) Line(point(float(i) / float(pieces)));
        Line(to);
    }
};

OutlineMaker& Maker(void* data) { return *static_cast<OutlineMaker*>(data); }
Vec2 Point(float x, float y) { return Vec2(x, y) * FromUnits; }

hb_draw_funcs_t* DrawCalls() {
    static hb_draw_funcs_t* calls = [] {
        auto* made = hb_draw_funcs_create();
        hb_draw_funcs_set_move_to_func(
            made, [](auto*, void* d, auto*, float x, float y, void*) { Maker(d).Start(Point(x, y)); },
            nullptr, nullptr);
        hb_draw_funcs_set_line_to_func(
            made, [](auto*, void* d, auto*, float x, float y, void*) { Maker(d).Line(Point(x, y)); }, nullptr,
            nullptr);
        hb_draw_funcs_set_quadratic_to_func(
            made,
            [](auto*, void* d, auto*, float cx, float cy, float x, float y, void*) {
                Vec2 a = Maker(d).at, b = Point(cx, cy), c = Point(x, y);
                Maker(d).Curve(c, Length(a - b * 2.0f + c) / 4, [=](float t) {
                    return a * ((1 - t) * (1 - t)) + b * (2 * t * (1 - t)) + c * (t * t);
                });
            },
            nullptr, nullptr);
        hb_draw_funcs_set_cubic_to_func(
            made,
            [](auto*, void* d, auto*, float bx, float by, float cx, float cy, float x, float y, void*) {
                Vec2 a = Maker(d).at, b = Point(bx, by), c = Point(cx, cy), e = Point(x, y);
                float stray = std::max(Length(a - b * 2.0f + c), Length(b - c * 2.0f + e)) * 0.75f;
                Maker(d).Curve(e, stray, [=](float t) {
                    float u = 1 - t;
                    return a * (u * u * u) + b * (3 * u * u * t) + c * (3 * u * t * t) + e * (t * t * t);
                });
            },
            nullptr, nullptr);
        hb_draw_funcs_make_immutable(made);
        return made;
    }();
    return calls;
}

} // namespace

std::shared_ptr<const FontFace> FontFace::Load(const std::string& file, int index, float extraWeight) {
    hb_blob_t* blob = hb_blob_create_from_file_or_fail(file.c_str());
    if (!blob) return nullptr;
    hb_face_t* source = hb_face_create(blob, unsigned(index));
    hb_blob_destroy(blob);
    if (hb_face_get_glyph_count(source) == 0) {
        hb_face_destroy(source);
        return nullptr;
    }

    std::shared_ptr<FontFace> face(new FontFace);
    static std::atomic<uint32_t> lastNumber = 0;
    face->number = ++lastNumber;
    face->extraWeight = extraWeight;
    face->font = hb_font_create(source);
    hb_face_destroy(source);
    hb_font_set_scale(face->font, Em, Em);
    hb_ot_font_set_funcs(face->font);
    hb_font_make_immutable(face->font);

    hb_font_extents_t lines{};
    hb_font_get_h_extents(face->font, &lines);
    face->ascender = float(lines.ascender) * FromUnits;
    face->descender = float(lines.descender) * FromUnits;
    face->lineHeight = face->ascender - face->descender + float(lines.line_gap) * FromUnits;
    hb_position_t cap = 0;
    if (!hb_ot_metrics_get_position(face->font, HB_OT_METRICS_TAG_CAP_HEIGHT, &cap) || cap <= 0) {
        face->capHeight = face->ExtentOf(face->GlyphOf(U'H')).high.y;
    } else {
        face->capHeight = float(cap) * FromUnits;
    }
    return face;
}

FontFace::~FontFace() { hb_font_destroy(font); }

uint32_t FontFace::GlyphOf(char32_t character) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(font, character, &glyph) ? glyph : 0;
}

void FontFace::Shape(std::u32string_view text, std::vector<ShapedGlyph>& into) const {
    static const hb_feature_t noLigatures[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u},
                                               {HB_TAG('c', 'l', 'i', 'g'), 0, 0, ~0u}};
    thread_local hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), 0,
                        int(text.size()));
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_shape(font, buffer, noLigatures, 2);

    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    for (unsigned i = 0; i < count; i++) {
        into.push_back({glyphs[i].codepoint, glyphs[i].cluster, float(places[i].x_advance) * FromUnits,
                        Vec2(places[i].x_offset, places[i].y_offset) * FromUnits});
    }
}

FontFace::Outline FontFace::OutlineOf(uint32_t glyph) const {
    OutlineMaker maker;
    hb_font_draw_glyph(font, glyph, DrawCalls(), &maker);
    return std::move(maker.outline);
}

FontFace::Extent FontFace::ExtentOf(uint32_t glyph) const {
    hb_glyph_extents_t box{};
    if (!hb_font_get_glyph_extents(font, glyph, &box) || box.width == 0) return {};
    Vec2 corner = Vec2(box.x_bearing, box.y_bearing) * FromUnits,
         size = Vec2(box.width, box.height) * FromUnits;
    Vec2 fatter(extraWeight / 2);
    return {Vec2(corner.x, corner.y + size.y) - fatter, Vec2(corner.x + size.x, corner.y) + fatter};
}

} // namespace engine
