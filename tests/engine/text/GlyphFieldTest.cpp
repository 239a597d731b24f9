#include "engine/text/GlyphField.h"
#include "engine/maths/Scalar.h"
#include "engine/text/Fonts.h"

#include <algorithm>

#include <gtest/gtest.h>

using namespace engine;

namespace {

GlyphField FieldOf(const FontFace& face, char32_t letter) {
    uint32_t glyph = face.GlyphOf(letter);
    GlyphField field = GlyphField::Frame(face.ExtentOf(glyph));
    field.Draw(face, glyph);
    return field;
}

int At(const GlyphField& field, int x, int y) {
    bool outside = x < 0 || y < 0 || x >= field.width || y >= field.height;
    return outside ? 0 : field.texels[size_t(y) * size_t(field.width) + size_t(x)];
}

// Counts texels that claim to be near an edge although ink surrounds them, as on the seam of two strokes.
int CountSeams(const GlyphField& field) {
    int seams = 0;
    for (int y = 0; y < field.height; y++) {
        for (int x = 0; x < field.width; x++) {
            if (At(field, x, y) < 128 || At(field, x, y) > 136) continue;
            bool paper = false;
            for (int dy = -5; dy <= 5; dy++) {
                for (int dx = -5; dx <= 5; dx++) paper |= At(field, x + dx, y + dy) < 128;
            }
            seams += !paper;
        }
    }
    return seams;
}

} // namespace

TEST(GlyphField, OverlappingStrokesLeaveNoSeams) {
    for (auto name : {"Outfit SDF", "Baloo 2 ExtraBold", "Nunito Black", "Caveat SemiBold",
                      "IBM Plex Serif Medium", "Jost Bold"}) {
        auto font = TestFont(name);
        ASSERT_TRUE(font) << name;
        for (char32_t letter = U'!'; letter <= U'~'; letter++) {
            EXPECT_EQ(CountSeams(FieldOf(font->Face(), letter)), 0) << name << " " << char(letter);
        }
    }
    auto japanese = TestFont("Noto Sans JP Bold");
    for (char32_t letter : U"塵掃除器面") {
        if (letter) EXPECT_EQ(CountSeams(FieldOf(japanese->Face(), letter)), 0) << uint32_t(letter);
    }
}

// The stem of an I is a straight bar: halfway up, the field must give its exact width.
TEST(GlyphField, EdgesLieWhereTheOutlineIs) {
    auto font = TestFont("Outfit SDF");
    const FontFace& face = font->Face();
    GlyphField field = FieldOf(face, U'I');
    FontFace::Extent ink = face.ExtentOf(face.GlyphOf(U'I'));
    int y = field.height / 2;
    float covered = 0;
    for (int x = 0; x < field.width; x++) covered += Clamp01(float(At(field, x, y) - 128) * 8 / 127 + 0.5f);
    EXPECT_NEAR(covered, (ink.high.x - ink.low.x) * GlyphField::TexelsPerEm, 0.1f);
}

TEST(GlyphField, ExtraWeightFattensStrokes) {
    auto regular = FontFace::Load("/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc", 0);
    auto medium = TestFont("Noto Sans JP Medium");
    ASSERT_TRUE(regular && medium);
    auto ink = [](const FontFace& face) {
        GlyphField field = FieldOf(face, U'月');
        return std::count_if(field.texels.begin(), field.texels.end(),
                             [](uint8_t texel) { return texel >= 128; });
    };
    EXPECT_GT(ink(medium->Face()), ink(*regular) * 1.08);
}
