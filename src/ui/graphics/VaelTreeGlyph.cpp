#include "ui/graphics/VaelTreeGlyph.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {

// Texts for `VaelUiDraw::Drawing`, in a square from about -100 to 100, in the order of
// `VaelUpgradeTree::Glyph`.
constexpr const char* Drawings[] = {
    "h 0 0 80 0  h 0 0 42 30  d 0 0 14",                                                 // Core
    "o -42 -78 42 -78 42 58 -42 58  l -56 76 56 76  l -24 -10 24 -10  l -24 -42 24 -42", // Container
    "o -24 -34 24 -34 24 34 -24 34  a -95 0 -38 0 32  a 95 0 38 0 32",                   // Compactor
    "o -55 -80 55 -80 55 -5 -55 -5  a 0 90 0 12 32  l -62 45 -36 62  l 62 45 36 62",     // AutoPack
    "a -10 35 -90 35 28  a 10 35 90 35 28  l -62 -10 -62 -75  l -37 -10 -37 -75  l -12 -10 -12 -75  "
    "l 12 -10 12 -75  l 37 -10 37 -75  l 62 -10 62 -75", // Width
    "a 45 -5 45 85 26  a 45 -5 45 -85 26  l -80 45 -80 -60  l -60 45 -60 -60  l -40 45 -40 -60  "
    "l -20 45 -20 -60",                                                                         // Depth
    "a -80 -80 55 55 32  r 62 62 28  l -85 -55 -55 -85",                                        // Reach
    "o 18 95 -52 -5 -5 -5 -22 -95 52 12 5 12",                                                  // Surge
    "l -80 62 -18 0 -80 -62  l -12 62 50 0 -12 -62  l 52 62 90 25",                             // Stride
    "a 0 -25 0 92 32  l -82 -58 -40 -82 40 -82 82 -58",                                         // Jump
    "o 0 90 72 58 62 -20 0 -90 -62 -20 -72 58  l 0 55 0 -55  l -32 25 32 25  l -24 -12 24 -12", // Exo
    "a 0 95 0 -5 32  l -75 -25 -75 -80 75 -80 75 -25",                                          // Transfer
    "r -50 -42 32  r 50 42 32  d -16 -15 5  d -5 -5 5  d 6 5 5  d 17 15 5",                     // Tether
    "l -85 -60 -71 -28 -57 1 -43 23 -29 37 -15 40 -1 33 13 15 27 -11 41 -44 55 -80  "
    "a 45 -38 82 -72 26  d -85 -60 14",                                               // Throw
    "t -85 70 -85 -70 5 0  t -5 70 -5 -70 85 0",                                      // Express
    "r 0 0 80  l 0 58 0 -58  l 30 32 -12 32 -30 12 -12 0 14 0 30 -14 12 -32 -32 -32", // Payout
    "o -85 20 -20 85 85 85 85 -20 20 -85  d 48 48 13  l -32 -32 22 22",               // Discount
    "l -60 -90 -60 90  o -60 90 78 62 -60 20",                                        // Bounty
    "l -82 -82 86 -82  o -66 -82 -38 -82 -38 -37 -66 -37  o -16 -82 12 -82 12 1 -16 1  "
    "o 34 -82 62 -82 62 39 34 39  a -80 10 70 85 26", // Exchange
    "o -90 -30 -34 -30 -34 30 -90 30  l -34 -46 -34 46  l -8 28 86 64  l -6 0 92 0  l -8 -28 86 -64", // Lamp
    "c 0 -10 85 -120 120  l 0 -10 50 45  d 0 -10 14  l -58 -31 -73 -37  l -36 41 -45 54  l 27 46 34 60  "
    "l 62 -10 78 -10",                                                 // Motor
    "o -82 62 82 62 46 -80 -46 -80  l -56 18 56 18  l -42 -28 42 -28", // Hopper
    "o -72 90 72 90 42 18 -42 18  a 0 10 0 -92 30",                    // Unload
    "r 0 -30 42  l -39 -44 -68 -55  l -25 -64 -43 -88  l 0 -72 0 -102  l 25 -64 43 -88  l 39 -44 68 -55  "
    "a -12 68 -92 68 26  a 12 68 92 68 26", // Sweepers
    "o -92 -42 -40 -42 -40 42 -92 42  l -40 -58 -40 58  l -14 42 90 86  l -12 14 94 30  l -12 -14 94 -30  "
    "l -14 -42 90 -86",                                                                     // Floodlight
    "r 30 0 56  d 30 0 16  l -95 38 -40 38  l -95 0 -32 0  l -95 -38 -40 -38",              // Turbo
    "c 0 -5 82 -90 90  l 0 -5 0 58  d 0 -5 13  l -62 -55 62 -55  l -62 -80 62 -80",         // Cruise
    "o -50 92 50 92 22 38 -22 38  a -78 -90 -24 18 26  a 0 -92 0 20 26  a 78 -90 24 18 26", // Suction
};

} // namespace

void VaelTreeGlyph::SetKind(VaelUpgradeTree::Glyph value) {
    if (kind == value) return;
    kind = value;
    Redraw();
}

void VaelTreeGlyph::SetStroke(float value) {
    if (stroke == value) return;
    stroke = value;
    Redraw();
}

void VaelTreeGlyph::Fill(GraphicMesh& mesh) {
    if (size_t(kind) >= std::size(Drawings)) return;
    engine::Rect rect = Rect();
    Vec2 centre = rect.Centre();
    float unit = std::min(rect.width, rect.height) / 200, width = stroke * 100 * unit;
    VaelUiDraw::Drawing(mesh, Drawings[size_t(kind)], centre, unit, width, GetColour());
}
