#include "content/music/Music.h"

namespace music {

// In verse A, the guitar repeats what the kalimba played a bar before, with small changes, like boxes on a
// belt.
const Track& BeltLine() {
    static const Track track{
        "belt_line",
        true,
        4,
        120,
        0.5f,
        0.5f,
        "C",
        {{'A', "Dm7 | G9 | Dm7 | G9 | Bbmaj9 | C69 | Dm7 | A9sus",
          "d' f' . a' . f' g' . | - . f' d' . . . . | d' f' . a' . c'' b' . | - . a' g' . . . . |"
          "f' - d' - f' a' - . | e' - c' - e' g' - . | a' . f' . d' . e' f' | e' .",
          "| d' f' . a' . f' g' . | - . f' d' . . . . | d' f' . a' . f' b' . | - . a' g' . . . . |"
          "e' - d' - e' g' - . | f' - c' - f' a' - . | a' . g' . d' . e' g'"},
         {'a', "=A7 A9sus", "=A4 f' - a' - c'' a' - . | e' - g' - c'' g' - . | a' . c'' . a' . g' f' | e' .",
          "=A7 a' . g' . d' . e' g'"},
         {'B', "Fmaj9 | Em7 | Dm7 | C69 | Fmaj9 | Fm6 | Em7 A7b9 | Dm7 G13",
          "c' - - - e' - g' - | b' - - - g' - - - | a' - - - f' - e' - | d' - - - - - - - |"
          "c' - - - e' - a' - | ab' - - - f' - - - | g' - - - e' - c#' - | d' - - - b - - .",
          "| . . . . . . d' g' | | . . . . e' g' a' . | | . . . . . . c' d' | | . . . . . . b e'"},
         {'E', "C69", "e'", ". . . . . . . c"}},
        {{"keys", "1 . 3? . 2? . 4? . | 1 . 3? . 4? . 2? ."},
         {"clav", ". . y . . . y? . | . . y . . y? . y"},
         {"bass", "1 . 1? . 5 . 8? . | 1 . 1? . 5 . ~ ."},
         {"light", "k X...x...X...x... h ..x...x...x...x. t ..............o."},
         {"drums",
          "k X...X...X...X... s ....X..o....X... h ..x...x...x...xo z xoxoxoxoxoxoxoxo r .......o..o..... "
          "t ................|..............xo"}},
        {{'A', 4, "keys bass drums:light", -2},
         {'A', 0, "keys bass drums:light kalimba:tune nylon:answer", -1},
         {'A', 0, "keys clav bass drums kalimba:tune nylon:answer"},
         {'B', 0, "keys clav pad bass drums flute:tune kalimba:answer"},
         {'A', 4, "keys bass:root drums:light nylon:tune-", -3},
         {'B', 0, "keys clav pad bass drums flute:tune whistle:tune< kalimba:answer"},
         {'a', 0, "keys clav pad bass drums kalimba:tune flute:tune< nylon:answer"},
         {'E', 0, "keys:hold pad bass:root drums:end kalimba:tune nylon:answer", -1}}};
    return track;
}

} // namespace music
