#include "content/music/Music.h"

namespace music {

const Track& Payday() {
    static const Track track{
        "payday",
        true,
        4,
        108,
        0.5f,
        0.58f,
        "F",
        {{'A', "F69 | Dm7 | Gm7 | C9 | F69 | F9 | Bb69 Bdim7 | C9sus F69",
          "f' . f' a . c' . d' | - . c' a . . . . | g' . g' bb . d' . e' | - . d' c' . . . . |"
          "f' . f' a . c' . d' | - . eb' c' . . a c' | d' . f' . d' . g#' . | g' . bb' . a' - - .",
          "| . . . . . a f . | | . . . . . bb g . | | | | ."},
         {'a', "=A7 C9sus F69",
          "=A3 - . d' c' . c' d' e' | f' . f' a . c' . f' | - . eb' c' . a c' eb' |"
          "d' . f' . a' . g#' . | bb' . g' . f' - - .",
          "=A4 | | | . . . . . . . f,"},
         {'B', "Bbmaj9 | Bdim7 | F69/C | D9 | Gm7 | Bbm6 | Am7 D7b9 | Gm7 C13",
          "d' - f' - a' - - - | ab' - - - f' - - - | a' - - - f' - c' - | f#' - - - a' - - - |"
          "bb' - - - a' - g' - | f' - - - db' - - - | e' - - - c' - - - | d' - - - g - - .",
          "| . . . . . . b d' | | . . . . . . c' e' | | . . . . . . bb g' | | . . . . . . bb e'"},
         {'E', "F69", "f' . f' a . c' - -", ". . . . . . . f"}},
        {{"clav", ". . y . . y? . y | . y . . y . y? ."},
         {"keys", "x - - . . x? - - | . x - . x? - . ."},
         {"bass", "1 - . 1? 5 - 8? . | 1 - . 5? 8 - ~ -"},
         {"light",
          "k X.......X....... r ....x.......x... z x.o.x.o.x.o.x.o. t ................|..........x.x..."},
         {"drums",
          "k X.....x.X.......|X.....x.X..o.... c ....X.......X... s ....o..o....o..o h x.o.x.o.x.o.x.oo "
          "z o.xoo.x.o.xoo.x. t ................|..........x.xo.."}},
        {{'A', 4, "bass drums:light clav<", -2},
         {'A', 0, "bass drums:light clav kalimba:tune nylon:answer", -1},
         {'A', 0, "bass drums clav keys kalimba:tune whistle:tune< nylon:answer"},
         {'B', 0, "bass drums keys pad whistle:tune kalimba:answer"},
         {'A', 4, "bass:root drums:light nylon:tune-", -3},
         {'B', 0, "bass drums clav keys pad whistle:tune nylon:tune- kalimba:answer"},
         {'a', 0, "bass drums clav keys pad kalimba:tune whistle:tune nylon:answer"},
         {'E', 0, "keys:hold pad bass:root drums:end kalimba:tune nylon:answer", -1}}};
    return track;
}

} // namespace music
