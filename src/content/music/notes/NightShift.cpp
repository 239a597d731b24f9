#include "content/music/Music.h"

namespace music {

// The piano's tune often begins a little late, as if the musician were tired.
const Track& NightShift() {
    static const Track track{
        "night_shift",
        false,
        4,
        76,
        0.5f,
        0.6f,
        "G",
        {{'A', "Am9 | D13 | Am9 | D13 | Cmaj9 | Bm7 | Em7 | Am7 D9",
          ". . e' - d' e' - g' | - f#' - - . . . . | . . e' - d' e' - b | - a - - . . . . |"
          ". . g' - e' g' - b' | - a' - - f#' - e' - | g' - - f#' - e' - b | - - c' - f#' - - .",
          "| . . . . . b f# . | | . . . . . e f# . | | | | ."},
         {'a', "=A7 Am7 D9",
          ". . e' - d' e' - g' | - f#' - - . . e' f#' | g' - - e' - a' - b' | - a' - - . . f#' e' |"
          "d' - - e' - g' - b' | - a' - - f#' - d' - | g' - - f#' - e' - b | - - c' - f#' - - .",
          "=A4 | | | . . . . . . . g,"},
         {'B', "Cmaj9 | C#dim7 | G69/D | E7 | Am7 | Cm6 | Bm7 E7b9 | Am7 D9sus",
          "e' - - - g' - - - | g' - - - e' - - - | d' - - - b - - - | g# - - - b - - - |"
          "c' - - - e' - - - | eb' - - - g' - - - | f#' - - - d' - - - | e' - - - - - - .",
          ". . . . . . b d' | . . . . . . bb g | . . . . . . d' e' | . . . . . . d' e' |"
          ". . . . . . b c' | . . . . . . a c' | | . . . . . a d' ."},
         {'E', "G69", ". . b - d' - - -", ""}},
        {{"soft", "x? - - - - - - - | x? - - - - x? - -"},
         {"nylon", ". . . y? . . . . | . . . . . . 3? 4?"},
         {"bass", "1 - - . . . 5? - | 1 - - . . 5? ~ -"},
         {"light", "k X......x........ r ....x.......x... z ..o...o...o...o."},
         {"drums",
          "k X......x........|X......x..o..... r ....X.......X..o h ..o...o...o...oo z x.o.x.o.x.o.x.o. "
          "w ........o......."}},
        {{'A', 4, "pad wind bass drums:light nylon", -2},
         {'A', 0, "keys:soft wind bass drums:light keys:tune nylon:answer", -1},
         {'B', 0, "keys:soft pad wind bass drums flute:tune kalimba:answer"},
         {'a', 4, "keys:soft wind bass:root keys:tune nylon:answer", -2},
         {'a', -4, "keys:soft pad bass drums keys:tune kalimba:tune+< nylon:answer"},
         {'E', 0, "keys:hold pad wind bass:root drums:end kalimba:tune", -1}}};
    return track;
}

} // namespace music
