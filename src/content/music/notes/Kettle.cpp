#include "content/music/Music.h"

namespace music {

// A break in the kitchen: at the end of verse A, a whistle rises like that of a boiling kettle.
const Track& Kettle() {
    static const Track track{
        "kettle",
        false,
        4,
        92,
        0.6f,
        0.5f,
        "C",
        {{'A', "C69 | A7b9 | Dm7 | G13 | C69 | E7 | Am7 D9 | G9sus",
          "g a . g e - . . | g a . g c#' - . . | f' - e' d' - a - . | b - . a e' - - . |"
          "g a . g e' - . . | g# a . g# d' - . . | c' e' f#' d' | g' .",
          "| | | | | | | . . . . . . . . g' g#' a' bb' b' c'' c#'' d''"},
         {'a', "=A6 Dm7 G13 | C69", "=A6 f' - a' - g' - b - | c' - - . . . . .",
          "| . . . . . . e g | | . . . . . . f b | | . . . . . . e b | | . . . . . g . c"},
         {'B', "Fmaj9 | Fm6 | C69 | A7 | Dm7 | G9 | Em7 A7b9 | Dm7 G13",
          "a' - - - g' - e' - | ab' - - - f' - - - | g' - - - e' - d' - | c#' - - - e' - - - |"
          "f' - - - e' - d' - | b - - - d' - f' - | e' - - - g' - - - | a' - - - e' - - .",
          "| . . . . . . c' d' | | . . . . . . g a | | . . . . . . a b | | . . . . . . b d'"},
         {'E', "C69", "g a . g e - - -", ""}},
        {{"nylon", "1 . y . 3? . y? . | 1 . y . 3? y? . 2?"},
         {"keys", "x - . . . x? - . | x - . x? - . . ."},
         {"bass", "1 - - . 5? - ~ - | 1 - - . 8? - 5? <"},
         {"light", "w ....x.......x... z x.o.x.o.x.o.x.o."},
         {"drums",
          "k X.......x.....o.|X.....o.x....... w ....X..o....X..o s ....o.......o..o z x.o.x.o.x.o.x.o. "
          "h ..o...o...o...o."}},
        {{'A', 4, "nylon drums:light", -2},
         {'A', 0, "nylon bass drums:light kalimba:tune whistle:answer<", -1},
         {'a', 0, "nylon keys bass drums kalimba:tune kalimba2:answer"},
         {'B', 0, "nylon keys pad bass drums flute:tune kalimba:answer"},
         {'A', 0, "nylon keys wind bass drums kalimba:tune whistle:answer<"},
         {'E', 0, "keys:hold pad wind bass:root drums:end kalimba:tune", -1}}};
    return track;
}

} // namespace music
