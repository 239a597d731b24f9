#include "content/music/Music.h"

namespace music {

const Track& Tide() {
    static const Track track{
        "tide",
        false,
        3,
        96,
        0.5f,
        0.54f,
        "D",
        {{'A',
          "Dmaj9 | % | G69 | Gmaj9 | Em7 | A9sus | F#m7 | Bm7 | Gmaj9 | F#m7 | Em7 | A13 | D69 | Gm6 | D69 | "
          "A9sus",
          "a - f#' | e' - c#' | b - g' | f#' - d' | e' f#' g' | b' - a' | a' - - g' e' - | f#' - - |"
          "a - f#' | e' - - d' e' - | b - g' | f#' - e' | d' - e' | bb - d' | a - - | . . .",
          "| | | | | | | . . f# a b d' | | | | | | | . . . . e a | d . . . . ."},
         {'B',
          "Bm9 | % | Gmaj9 | % | Em9 | A7 | Dmaj9 | D9 | Gmaj9 | G#dim7 | D69/A | B7b9 | Em9 | Gm6 | A9sus | "
          "A13",
          "f#' - - - e' d' | c#' - a | d' - - - c#' b | a - - | b - - - d' e' | g' - - - e' c#' | f#' - - |"
          "e' - c' | b - - - d' g' | f' - - | f#' - - - a' f#' | a' - - - d#' f#' | e' - - - g' b' |"
          "bb' - - - g' e' | d' - - | . . .",
          "| . . f# b c#' f#' | | . . d f# a d' | | | . . a c#' e' a' | | | . . b d' f' b' | | | | |"
          ". . b d' e' a' | e' c#' b"},
         {'E', "D69", "a - f#'", ""}},
        {{"nylon", "1 3? 2? 4 3? 2? | 1 3? 4? 2 3? 4?"},
         {"keys", "x - - | . x? x?"},
         {"bass", "1 - - | 1 - 5? | 1 - - | 1 - ~"},
         {"light", "w x........... z ....o...o..."},
         {"drums", "k x.........o.|x........... w x........... r ....o.......|....o...o... z ..o.x.o.x.o. "
                   "h ....o...o..."},
         {"fill", "k x.....o..... w x........... s ......o.x.xo z ..o.x.o.x.o. u ....o......."}},
        {{'A', 4, "nylon wind", -2},
         {'A', 0, "nylon wind bass drums:light flute:tune kalimba2:answer+", -2},
         {'B', 0, "nylon keys pad bass drums kalimba:tune flute2:answer"},
         {'A', 8, "nylon wind bass kalimba:tune", -3},
         {'A', -8, "nylon keys pad bass drums flute:tune kalimba:tune+< kalimba2:answer+"},
         {'E', 0, "keys:hold pad wind bass:root drums:end kalimba:tune", -2}}};
    return track;
}

} // namespace music
