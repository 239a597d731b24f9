#include "engine/text/TextLayout.h"
#include "engine/text/Fonts.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TextStyle Style(float size = 20) {
    TextStyle style;
    style.font = TestFont("Outfit SDF");
    style.size = size;
    return style;
}

std::string Lines(const TextLayout& layout) {
    std::string all;
    for (const auto& line : layout.lines) {
        for (int i = 0; i < line.characterCount; i++) {
            char32_t code = layout.characters[size_t(line.firstCharacter + i)].code;
            all += code < 128 ? char(code) : '?';
        }
        all += '|';
    }
    return all;
}

} // namespace

TEST(TextLayout, WidthsFollowKerningSizeAndSpacing) {
    TextStyle style = Style();
    float a = MeasureText("A", style).x, v = MeasureText("V", style).x, av = MeasureText("AV", style).x;
    EXPECT_LT(av, a + v - 1);
    EXPECT_NEAR(MeasureText("AV", Style(40)).x, 2 * av, 0.01f);
    // Colours don't end the kerning between letters.
    EXPECT_NEAR(MeasureText("A<color=#FF0000>V</color>", style).x, av, 0.01f);
    // Spacing goes between letters; none is left at the end.
    style.characterSpacing = 50;
    EXPECT_NEAR(MeasureText("AV", style).x, av + 10, 0.01f);
}

TEST(TextLayout, HeightsComeFromTheFontFile) {
    const FontFace& face = Style().font->Face();
    EXPECT_NEAR(face.Ascender(), 1.0f, 1e-4f);
    EXPECT_NEAR(face.Descender(), -0.26f, 1e-4f);
    EXPECT_NEAR(MeasureText("one", Style()).y, 1.26f * 20, 0.01f);
    EXPECT_NEAR(MeasureText("one\ntwo", Style()).y, 2 * 1.26f * 20, 0.01f);
    EXPECT_EQ(MeasureText("", Style()), Vec2(0));
    EXPECT_NEAR(LayOutText("one", Style(), {100, 100}).lines[0].baseline, -20, 0.01f);
}

TEST(TextLayout, WrapsBetweenWordsAndCjkCharacters) {
    struct {
        const char* text;
        float width;
        const char* lines;
    } cases[] = {
        {"clean the dust", 100, "clean the|dust|"},
        {"clean the dust", 1000, "clean the dust|"},
        {"a\n\nb", 1000, "a||b|"},
        {"unbreakable", 60, "unbre|akable|"},
        {"月面の塵を掃除。", 100, "?????|???|"}, // five characters fit into a line
        {"月面の塵を。掃除", 100, "????|????|"}, // no line begins with a full stop
        {"", 100, ""},
    };
    TextStyle style = Style();
    auto font = TestFont("Outfit SDF");
    font->SetFallbacks({TestFont("Noto Sans JP Medium")});
    style.font = font;
    for (auto& c : cases) EXPECT_EQ(Lines(LayOutText(c.text, style, {c.width, 1000})), c.lines) << c.text;
    style.wrap = false;
    EXPECT_EQ(Lines(LayOutText("clean the dust", style, {50, 1000})), "clean the dust|");
}

TEST(TextLayout, DotsReplaceWhatDoesNotFit) {
    TextStyle style = Style();
    style.overflow = Overflow::Ellipsis;
    TextLayout wrapped = LayOutText("clean all the dust off this moon today", style, {100, 55});
    EXPECT_TRUE(wrapped.cut);
    ASSERT_EQ(wrapped.lines.size(), 2u);
    for (auto& line : wrapped.lines) EXPECT_LE(line.width, 100.01f);

    style.wrap = false;
    TextLayout line = LayOutText("clean all the dust", style, {100, 10});
    EXPECT_TRUE(line.cut);
    EXPECT_EQ(Lines(line).substr(0, 9), "clean all");
    EXPECT_LE(line.lines[0].width, 100.01f);
    EXPECT_FALSE(LayOutText("clean", style, {100, 10}).cut);
    // A box that is lower than one line still shows that line.
    style.wrap = true;
    EXPECT_FALSE(LayOutText("clean", style, {100, 10}).cut);
}

TEST(TextLayout, PicksTheLargestSizeThatFits) {
    TextStyle style = Style();
    style.wrap = false;
    style.smallest = 10;
    style.largest = 30;
    float widthAt30 = MeasureText("clean the dust", style).x;
    EXPECT_EQ(LayOutText("clean the dust", style, {widthAt30 + 1, 100}).size, 30);
    TextLayout squeezed = LayOutText("clean the dust", style, {widthAt30 / 2, 100});
    EXPECT_NEAR(squeezed.size, 15, 0.25f);
    EXPECT_LE(squeezed.extent.x, widthAt30 / 2 + 0.01f);
    EXPECT_EQ(LayOutText("clean the dust", style, {10, 100}).size, 10);
    // A low box also shrinks the text; so does a word that would otherwise have to be broken.
    EXPECT_LE(LayOutText("dust", style, {500, 20}).size, 20 / 1.26f);
    style.wrap = true;
    TextLayout word = LayOutText("unbreakable word", style, {100, 200});
    EXPECT_EQ(Lines(word), "unbreakable|word|");
}

TEST(TextLayout, StandsWhereItIsAligned) {
    TextStyle style = Style(40);
    Vec2 box(300, 100);
    auto set = [&](AlignX x, AlignY y) {
        style.alignX = x;
        style.alignY = y;
        return LayOutText("Hxg", style, box);
    };
    EXPECT_NEAR(set(AlignX::Left, AlignY::Bottom).lines[0].bottom, -100, 0.01f);
    TextLayout middle = set(AlignX::Centre, AlignY::Middle);
    EXPECT_NEAR((middle.lines[0].top + middle.lines[0].bottom) / 2, -50, 0.01f);
    EXPECT_NEAR(middle.lines[0].left + middle.lines[0].width / 2, 150, 0.01f);
    // Changing numbers keep their baseline; a single symbol is centred by its drawn height.
    style.alignY = AlignY::Midline;
    EXPECT_EQ(LayOutText("1,250", style, box).lines[0].baseline,
              LayOutText("250", style, box).lines[0].baseline);
    EXPECT_NEAR(LayOutText("×", style, box).ink.Centre().y, -50, 0.01f);
    EXPECT_NEAR(set(AlignX::Left, AlignY::Baseline).lines[0].baseline, -50, 0.01f);
    TextLayout capital = set(AlignX::Right, AlignY::CapLine);
    EXPECT_NEAR((capital.characters[0].top + capital.characters[0].bottom) / 2, -50, 0.1f);
    EXPECT_NEAR(capital.lines[0].left + capital.lines[0].width, 300, 0.01f);
}

TEST(TextLayout, TagsChangeLettersAndOthersStay) {
    struct {
        const char* text;
        const char* shown;
    } cases[] = {
        {"<b>bold</b> <i>slanted</i>", "bold slanted|"},
        {"<color=#F2EDE4DB>KG</color><alpha=#88>x</alpha>", "KGx|"},
        {"a < b > c <unknown> <size=x>", "a < b > c <unknown> <size=x>|"},
        {"<size=200%><size=50%>in</size>out</size>", "inout|"},
        {"closed too often</b></size>", "closed too often|"},
        {"<", "<|"},
    };
    for (auto& c : cases) EXPECT_EQ(Lines(LayOutText(c.text, Style(), {1000, 100})), c.shown);

    TextLayout sizes = LayOutText("a<size=50%>b<size=16>c</size>d</size>e", Style(40), {1000, 100});
    std::vector<float> used;
    for (auto& glyph : sizes.glyphs) used.push_back(glyph.size);
    EXPECT_EQ(used, (std::vector<float>{40, 20, 16, 20, 40}));

    TextLayout space = LayOutText("a<space=.5em>b", Style(40), {1000, 100}),
               none = LayOutText("ab", Style(40), {1000, 100});
    // The space also ends the kerning between the letters.
    EXPECT_NEAR(space.lines[0].width, none.lines[0].width + 20, 0.5f);

    TextStyle plain = Style();
    plain.tags = false;
    EXPECT_EQ(Lines(LayOutText("<b>x</b>", plain, {1000, 100})), "<b>x</b>|");
    EXPECT_EQ(LayOutText(EscapeTags("<b>x"), Style(), {1000, 100}).glyphs.size(), 4u);
}

TEST(TextLayout, MissingLettersComeFromOtherFonts) {
    auto font = TestFont("Outfit SDF"), cyrillic = TestFont("Jost Medium"),
         japanese = TestFont("Noto Sans JP Medium");
    cyrillic->SetFallbacks({japanese});
    font->SetFallbacks({cyrillic});
    EXPECT_EQ(&font->FaceFor(U'a'), &font->Face());
    EXPECT_EQ(&font->FaceFor(U'Ж'), &cyrillic->Face());
    EXPECT_EQ(&font->FaceFor(U'塵'), &japanese->Face());
    EXPECT_EQ(font->Prepare(U"aЖb"), U"Ж");
    EXPECT_EQ(TestFont("No such font"), nullptr);

    // Fonts that are each other's fallbacks don't search for ever.
    japanese->SetFallbacks({font});
    EXPECT_EQ(&font->FaceFor(U'\U000F0000'), &font->Face());
    japanese->SetFallbacks({});
}

TEST(TextLayout, FillsNumbersIntoPatterns) {
    struct {
        const char* pattern;
        double value;
        const char* text;
    } cases[] = {{"{0} m", 2.5, "2 m"},   {"{0} m", 3.5, "4 m"}, {"{0:1}%", 99.95, "100.0%"},
                 {"{0:1}", -0.04, "0.0"}, {"{0}", -3, "-3"},     {"none", 5, "none"}};
    for (auto& c : cases) EXPECT_EQ(FillNumber(c.pattern, c.value), c.text);
}
