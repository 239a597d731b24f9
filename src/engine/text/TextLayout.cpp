#include "engine/text/TextLayout.h"
#include "engine/text/Font.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/LineBreaks.h"
#include "engine/text/TextTags.h"

#include <algorithm>
#include <charconv>
#include <unicode/uchar.h>

namespace engine {
namespace {

// How much more room on its line a letter gets, in ems, when its strokes are thickened to make it bold.
constexpr float BoldAdvance = 0.012f;

// Canvas units. Sizes that are chosen to fit a box are tried in steps of this, so that similar labels often
// get the same size.
constexpr float SizeStep = 0.25f;

constexpr char32_t Dots = U'…';

struct PlacedGlyph {
    uint32_t glyph;
    size_t letter;
    Vec2 offset; // from the letter's start on the baseline, in ems
};

// The letters of a text with their faces, widths and glyphs. They are the same for every font size and box.
struct ShapedText {
    const TextStyle& style;
    std::vector<Letter> letters;
    std::vector<const FontFace*> faces;
    std::vector<float> advances; // in ems, with kerning and spacing
    std::vector<PlacedGlyph> glyphs;
    std::vector<bool> breaks; // where lines may end; empty until a line is too long

    float SizeOf(size_t i, float size) const {
        return letters[i].sizeInUnits ? letters[i].size : letters[i].size * size;
    }
    float Width(size_t i, float size) const {
        return (letters[i].spaceBefore + advances[i]) * SizeOf(i, size);
    }
    bool IsBlank(size_t i) const {
        return u_isUWhiteSpace(UChar32(letters[i].code)) || letters[i].code == U'\u200b';
    }
    float Spacing(size_t i, float size) const { return style.characterSpacing / 100 * SizeOf(i, size); }
};

bool IsInvisible(char32_t code) {
    return code < 32 || u_hasBinaryProperty(UChar32(code), UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

void ShapeRun(ShapedText& text, size_t first, size_t end) {
    std::u32string run;
    for (size_t i = first; i < end; i++) run += text.letters[i].code;
    thread_local std::vector<ShapedGlyph> shaped;
    shaped.clear();
    text.faces[first]->Shape(run, shaped);
    for (const ShapedGlyph& glyph : shaped) {
        size_t letter = first + glyph.character;
        if (!text.IsBlank(letter)) {
            text.glyphs.push_back({glyph.glyph, letter, glyph.offset + Vec2(text.advances[letter], 0)});
        }
        text.advances[letter] += glyph.advance;
    }
}

ShapedText Shape(std::vector<Letter> letters, const TextStyle& style) {
    ShapedText text{style, std::move(letters), {}, {}, {}, {}};
    size_t count = text.letters.size();
    text.faces.resize(count);
    text.advances.resize(count);
    const Font& font = *style.font;
    for (size_t i = 0; i < count; i++) {
        char32_t code = text.letters[i].code;
        bool plain = text.IsBlank(i) || IsInvisible(code);
        text.faces[i] = plain ? &font.Face() : &font.FaceFor(code);
    }
    // Kerning works between letters of one face and size; colours don't matter to it.
    auto together = [&](size_t a, size_t b) {
        const Letter &x = text.letters[a], &y = text.letters[b];
        return text.faces[a] == text.faces[b] && x.size == y.size && x.sizeInUnits == y.sizeInUnits &&
               y.spaceBefore == 0 && !IsInvisible(x.code) && !IsInvisible(y.code);
    };
    for (size_t first = 0, end; first < count; first = end) {
        for (end = first + 1; end < count && together(end - 1, end);) end++;
        if (!IsInvisible(text.letters[first].code)) ShapeRun(text, first, end);
    }
    for (size_t i = 0; i < count; i++) {
        if (IsInvisible(text.letters[i].code)) continue;
        text.advances[i] += style.characterSpacing / 100 + (text.letters[i].bold ? BoldAdvance : 0);
    }
    return text;
}

struct Row {
    size_t first = 0, end = 0; // the range of its letters, without the blanks at its end
    float width = 0;
    float size = 0; // the font size of its largest letter
    bool dots = false;
};

struct Rows {
    std::vector<Row> rows;
    bool brokeWord = false;
};

// Makes a row without the blanks at its end, unless a `<space>` tag precedes them. The width leaves out the
// spacing after the last letter.
Row MakeRow(const ShapedText& text, size_t first, size_t end, float size) {
    Row row{first, end};
    while (row.end > first && text.IsBlank(row.end - 1) && text.letters[row.end - 1].spaceBefore == 0)
        row.end--;
    for (size_t i = first; i < row.end; i++) {
        row.width += text.Width(i, size);
        row.size = std::max(row.size, text.SizeOf(i, size));
    }
    if (row.end > first) row.width -= text.Spacing(row.end - 1, size);
    if (row.size == 0) row.size = first < text.letters.size() ? text.SizeOf(first, size) : size;
    return row;
}

// Divides the text into rows at line feeds and, if the style wraps, wherever a row would become wider than
// `width`. A word that is wider than a row is broken.
Rows Wrap(ShapedText& text, float size, float width) {
    Rows result;
    size_t first = 0, count = text.letters.size();
    float pen = 0;
    for (size_t i = 0; i < count; i++) {
        if (text.letters[i].code == U'\n') {
            result.rows.push_back(MakeRow(text, first, i, size));
            first = i + 1;
            pen = 0;
            continue;
        }
        float advance = text.Width(i, size);
        if (text.style.wrap && !text.IsBlank(i) && pen + advance - text.Spacing(i, size) > width * 1.00001f &&
            i > first) {
            if (text.breaks.empty()) {
                std::u32string codes;
                for (const Letter& letter : text.letters) codes += letter.code;
                text.breaks = FindLineBreaks(codes);
            }
            size_t end = i;
            while (end > first && !text.breaks[end]) end--;
            if (end == first) {
                end = i;
                result.brokeWord = true;
            }
            result.rows.push_back(MakeRow(text, first, end, size));
            first = end;
            pen = 0;
            for (size_t k = first; k < i; k++) pen += text.Width(k, size);
        }
        pen += advance;
    }
    result.rows.push_back(MakeRow(text, first, count, size));
    return result;
}

struct Heights {
    float ascender, descender, line;
};
Heights HeightsOf(const TextStyle& style) {
    const FontFace& face = style.font->Face();
    return {face.Ascender(), face.Descender(), face.LineHeight()};
}

// How far a row's baseline is below that of the row before.
float RowStep(const Heights& heights, const TextStyle& style, const Row& row, float size) {
    return heights.line * row.size + style.lineSpacing / 100 * size;
}

Vec2 Extent(const Rows& rows, const TextStyle& style, float size) {
    Heights heights = HeightsOf(style);
    Vec2 extent(0);
    for (size_t i = 0; i < rows.rows.size(); i++) {
        extent.x = std::max(extent.x, rows.rows[i].width);
        extent.y += i == 0 ? (heights.ascender - heights.descender) * rows.rows[i].size
                           : RowStep(heights, style, rows.rows[i], size);
    }
    return extent;
}

bool Fits(ShapedText& text, float size, Vec2 box) {
    Rows rows = Wrap(text, size, box.x);
    Vec2 extent = Extent(rows, text.style, size);
    return !rows.brokeWord && extent.x <= box.x * 1.00001f && extent.y <= box.y * 1.00001f;
}

float PickSize(ShapedText& text, Vec2 box) {
    const TextStyle& style = text.style;
    if (style.largest <= 0) return style.size;
    if (Fits(text, style.largest, box)) return style.largest;
    // A binary search for the largest size that fits. `low` and `high` count steps above the smallest size:
    // `low` fits or is 0, and `high` counts as too large.
    int low = 0, high = int((style.largest - style.smallest) / SizeStep);
    while (high - low > 1) {
        int middle = (low + high) / 2;
        (Fits(text, style.smallest + float(middle) * SizeStep, box) ? low : high) = middle;
    }
    return style.smallest + float(low) * SizeStep;
}

// Whether the text can grow to this size. A single row must stay one, but may become higher than the box.
// Several rows may become more, but must all fit the box's height. Rows may only become wider than the box if
// the text is neither wrapped, cut nor sized automatically.
bool HasRoom(ShapedText& text, size_t rowsBefore, float size, Vec2 box) {
    Rows rows = Wrap(text, size, box.x);
    if (rows.brokeWord || rows.rows.size() > rowsBefore) return rowsBefore > 1 && Fits(text, size, box);
    Vec2 extent = Extent(rows, text.style, size);
    bool free = !text.style.wrap && text.style.overflow == Overflow::Show && text.style.largest <= 0;
    bool wide = free || extent.x <= box.x * 1.00001f;
    return wide && (rows.rows.size() == 1 || extent.y <= box.y * 1.00001f);
}

float Grow(ShapedText& text, float size, Vec2 box) {
    float least = text.style.least;
    if (size >= least) return size;
    size_t rows = Wrap(text, size, box.x).rows.size();
    if (HasRoom(text, rows, least, box)) return least;
    int low = 0, high = int(std::ceil((least - size) / SizeStep)); // a binary search as in `PickSize`
    while (high - low > 1) {
        int middle = (low + high) / 2;
        (HasRoom(text, rows, size + float(middle) * SizeStep, box) ? low : high) = middle;
    }
    return size + float(low) * SizeStep;
}

// Cuts rows that are too wide and, if the style wraps, drops those after the first that don't fit in height;
// "…" replaces what is lost. Returns whether anything was cut.
bool Cut(ShapedText& text, Rows& rows, float size, Vec2 box) {
    if (text.style.wrap) {
        size_t fitting = rows.rows.size();
        while (fitting > 1) {
            Rows part{{rows.rows.begin(), rows.rows.begin() + std::ptrdiff_t(fitting)}};
            if (Extent(part, text.style, size).y <= box.y * 1.001f) break;
            fitting--;
        }
        if (fitting < rows.rows.size()) {
            rows.rows.resize(fitting);
            rows.rows.back().dots = true;
        }
    }
    const FontFace& face = text.style.font->FaceFor(Dots);
    std::vector<ShapedGlyph> dots;
    face.Shape(std::u32string_view(&Dots, 1), dots);
    float dotsWidth = dots.empty() ? 0 : dots[0].advance;
    bool cut = false;
    for (Row& row : rows.rows) {
        if (!row.dots && row.width <= box.x * 1.00001f) continue;
        cut = row.dots = true;
        float room = box.x - dotsWidth * row.size;
        while (row.end > row.first && (row.width > room || text.IsBlank(row.end - 1))) {
            row = MakeRow(text, row.first, row.end - 1, size);
            row.dots = true;
        }
        if (row.end > row.first) row.width += text.Spacing(row.end - 1, size);
        row.width += dotsWidth * row.size;
    }
    return cut;
}

// Adds a row's glyphs and characters to the layout. `pen` is the start of the row's baseline.
void PlaceRow(const ShapedText& text, const Row& row, float size, Vec2 pen, size_t& nextGlyph,
              TextLayout& layout) {
    int line = int(layout.lines.size()) - 1;
    while (nextGlyph < text.glyphs.size() && text.glyphs[nextGlyph].letter < row.first) nextGlyph++;
    for (size_t i = row.first; i < row.end; i++) {
        const Letter& letter = text.letters[i];
        float letterSize = text.SizeOf(i, size);
        pen.x += letter.spaceBefore * letterSize;
        TextLayout::Character character{letter.code, pen, text.advances[i] * letterSize, pen.y, pen.y, line};
        for (; nextGlyph < text.glyphs.size() && text.glyphs[nextGlyph].letter == i; nextGlyph++) {
            const PlacedGlyph& glyph = text.glyphs[nextGlyph];
            Vec2 origin = pen + glyph.offset * letterSize;
            layout.glyphs.push_back({text.faces[i], glyph.glyph, origin, letterSize, letter.bold,
                                     letter.italic, letter.coloured, letter.colour});
            FontFace::Extent ink = GlyphAtlas::Find(*text.faces[i], glyph.glyph).ink;
            character.top = std::max(character.top, origin.y + ink.high.y * letterSize);
            character.bottom = std::min(character.bottom, origin.y + ink.low.y * letterSize);
        }
        layout.characters.push_back(character);
        pen.x += character.advance;
    }
    if (!row.dots) return;
    const FontFace& face = text.style.font->FaceFor(Dots);
    uint32_t glyph = face.GlyphOf(Dots);
    TextLayout::Glyph dots{&face, glyph, pen, row.size, text.style.bold, text.style.italic};
    if (row.end > row.first) {
        dots.coloured = text.letters[row.end - 1].coloured;
        dots.colour = text.letters[row.end - 1].colour;
    }
    layout.glyphs.push_back(dots);
}

// The area that is drawn: without the letters' margins, but with what hangs below the baseline.
Rect InkOf(const TextLayout& layout) {
    Vec2 low(1e9f), high(-1e9f);
    for (const TextLayout::Glyph& glyph : layout.glyphs) {
        FontFace::Extent ink = GlyphAtlas::Find(*glyph.face, glyph.glyph).ink;
        if (ink.low == ink.high) continue;
        low = glm::min(low, glyph.origin + ink.low * glyph.size);
        high = glm::max(high, glyph.origin + ink.high * glyph.size);
    }
    return low.x > high.x ? Rect{} : Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

bool HasLetters(const TextLayout& layout) {
    return std::any_of(layout.characters.begin(), layout.characters.end(),
                       [](auto& c) { return u_isalnum(UChar32(c.code)); });
}

// How far to move the text down from the top of the box, so that it is aligned.
float AlignmentDrop(const TextLayout& layout, const TextStyle& style, float boxHeight) {
    float firstBaseline = layout.lines[0].baseline;
    float capitals =
        (firstBaseline + style.font->Face().CapHeight() * layout.size + layout.lines.back().baseline) / 2;
    switch (style.alignY) {
    case AlignY::Top:
        return 0;
    case AlignY::Middle:
        return (boxHeight - layout.extent.y) / 2;
    case AlignY::Bottom:
        return boxHeight - layout.extent.y;
    case AlignY::Baseline:
        return boxHeight / 2 + firstBaseline;
    case AlignY::Midline:
        return boxHeight / 2 +
               (HasLetters(layout) || layout.ink.height <= 0 ? capitals : layout.ink.Centre().y);
    case AlignY::CapLine:
        return boxHeight / 2 + capitals;
    }
    return 0;
}

void Drop(TextLayout& layout, float down) {
    for (auto& glyph : layout.glyphs) glyph.origin.y -= down;
    for (auto& c : layout.characters) {
        c.origin.y -= down;
        c.top -= down;
        c.bottom -= down;
    }
    for (auto& line : layout.lines) {
        line.baseline -= down;
        line.top -= down;
        line.bottom -= down;
    }
    layout.ink.y -= down;
}

} // namespace

TextLayout LayOutText(std::string_view content, const TextStyle& style, Vec2 box) {
    TextLayout layout;
    layout.size = style.size;
    if (!style.font || content.empty()) return layout;
    ShapedText text = Shape(ReadTags(content, style), style);
    float asked = PickSize(text, box);
    layout.size = Grow(text, asked, box);
    Rows rows = Wrap(text, layout.size, box.x);
    if (style.overflow == Overflow::Ellipsis) layout.cut = Cut(text, rows, layout.size, box);
    layout.extent = Extent(rows, style, layout.size);

    Heights heights = HeightsOf(style);
    size_t nextGlyph = 0;
    float baseline = 0;
    for (size_t i = 0; i < rows.rows.size(); i++) {
        const Row& row = rows.rows[i];
        baseline -= i == 0 ? heights.ascender * row.size : RowStep(heights, style, row, layout.size);
        float left = style.alignX == AlignX::Left
                         ? 0
                         : (box.x - row.width) * (style.alignX == AlignX::Centre ? 0.5f : 1);
        layout.lines.push_back({baseline, left, row.width, baseline + heights.ascender * row.size,
                                baseline + heights.descender * row.size, int(layout.characters.size()),
                                int(row.end - row.first)});
        PlaceRow(text, row, layout.size, {left, baseline}, nextGlyph, layout);
    }
    layout.ink = InkOf(layout);
    // A single row at the top of its box keeps its baseline when it grows, because captions stand close above
    // what they name.
    float grown = layout.lines.size() == 1 && style.alignY == AlignY::Top ? layout.size - asked : 0;
    Drop(layout, AlignmentDrop(layout, style, box.y) - heights.ascender * grown);
    return layout;
}

Vec2 MeasureText(std::string_view content, const TextStyle& style, float width) {
    if (!style.font || content.empty()) return Vec2(0);
    ShapedText text = Shape(ReadTags(content, style), style);
    float size = std::max(style.largest > 0 ? style.largest : style.size, style.least);
    return Extent(Wrap(text, size, width), style, size);
}

std::string EscapeTags(std::string_view text) {
    std::string result;
    for (char c : text) {
        result += c;
        if (c == '<') result += "\u200b"; // an invisible character, with which no tag begins
    }
    return result;
}

std::string FillNumber(std::string_view pattern, double value) {
    size_t open = pattern.find('{'), close = pattern.find('}', open);
    if (open == pattern.npos || close == pattern.npos) return std::string(pattern);
    int places = 0;
    size_t colon = pattern.substr(0, close).find(':', open);
    if (colon != pattern.npos) std::from_chars(pattern.data() + colon + 1, pattern.data() + close, places);
    char figure[64];
    // Rounds halves to the even digit, like `RoundHalfEven`.
    auto end = std::to_chars(figure, figure + sizeof figure, value, std::chars_format::fixed,
                             std::clamp(places, 0, 9))
                   .ptr;
    std::string_view digits(figure, size_t(end - figure));
    if (digits.find_first_not_of("-0.") == digits.npos && digits[0] == '-') digits.remove_prefix(1);
    return std::string(pattern.substr(0, open)) + std::string(digits) +
           std::string(pattern.substr(close + 1));
}

} // namespace engine
