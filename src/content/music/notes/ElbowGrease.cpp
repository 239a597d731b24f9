#include "content/music/Music.h"

namespace music {

const Track& ElbowGrease() {
    static const Track track{
        "elbow_grease",
        true,
        4,
        116,
        0.62f,
        0.5f,
        "G",
        {{'A', "G69 | % | C9 | % | Am7 | D9 | Bm7 E7 | Am7 D9",
          "d' . e' . g' - . e' | . d' - b - . . . | d' . e' . g' - . bb' | . g' - e' - . . . |"
          "c' . e' . g' - . e' | . f#' - e' - c' - a | b . d' . g#' - . e' | . a' - g' - f#' . .",
          "| . . . . . . b g | | . . . . . . bb g | | | | . . . . . . d d"},
         {'a', "=A6 Am7 D9 | G69", "=A6 c' . e' . f#' - . a' | . g' - - - . . .", "=A6 | . . . . . d . g,"},
         {'B', "Cmaj9 | C#dim7 | G69/D | E7 | A9 | % | D9sus | D9",
          "e' - - g' | e' - - bb' | b' - - a' - g' - - | g#' - - - - . . . |"
          "e' . e' . c#' - . e' | . g' - e' - . . . | d' . e' . g' - . a' | . c'' - a' - f#' - -",
          ". . . . b' g' . . | . . . . bb' g' . . | . . . . . . b d' | . . b d' e' . . . | |"
          ". . . . . . c#' e' | |"},
         {'E', "G69", "g'", ". . . . . d . g,"}},
        {{"clav", ". . y . . y? . y | . . y . y? . y ."},
         {"keys", "x - - . . x - - | . x - . x? - . ."},
         {"bass", "1 - . 1? 5 - 8? ~ | 1 - 5? . 8 - 5 <"},
         {"light",
          "k X.......X....... r ....x.......x... h o.xoo.x.o.xoo.x. t ................|............x.o."},
         {"drums", "k X.....x.X....... s ....X..o.o..X..o c ....o.......o... h x.o.x.ooxoo.x.oo "
                   "z o.xoo.x.o.xoo.x. t ................|............x.o."}},
        {{'A', 4, "bass drums:light clav<", -2},
         {'A', 0, "bass drums:light clav whistle:tune nylon:answer", -1},
         {'a', 0, "bass drums clav keys whistle:tune kalimba:answer"},
         {'B', 0, "bass drums clav keys pad whistle:tune kalimba:answer"},
         {'A', 0, "bass drums clav keys kalimba:tune nylon:tune-"},
         {'A', 4, "bass drums:light nylon:answer", -3},
         {'a', 0, "bass drums clav keys pad whistle:tune kalimba:tune nylon:answer"},
         {'E', 0, "keys:hold pad bass:root drums:end whistle:tune nylon:answer", -1}}};
    return track;
}

} // namespace music
