#include "content/music/Music.h"

namespace music {

const Track& Dunes() {
    static const Track track{
        "dunes",
        false,
        4,
        80,
        0.53f,
        0.58f,
        "F",
        {{'A', "Fmaj9 | Dm7 | Gm7 | C13 | Fmaj9 | Am7 D9 | Gm9 C9sus | F69",
          "c' . a c' - d' - - | . . f' e' - c' - - | bb . g bb - c' - - | . . e' d' - a - - |"
          "c' . a c' - d' - - | . . g' e' - f#' - d' | g' - f' d' - c' - - | a .",
          "| . . . . . . f a | | . . . . . . e g | | | | . . . . . c . f,"},
         {'a', "=A7 F69 F9", "=A4 c' . a c' - d' - f' | . . g' e' - f#' - d' | g' - bb' a' - g' - - | a' .",
          "=A4 a . f a - - - d' | . . e' c' - d' - a | d' - g' f' - d' - - | . . . . . c . f,"},
         {'B', "Bbmaj9 | Am7 | Gm9 | Fmaj9 | Bbmaj9 | Bbm6 | Am7 D9 | Gm9 C13",
          "f' - - - - - d' f' | e' - - - - c' - - | d' - - - - - bb d' | c' - - - - a - - |"
          "f' - - - - - g' a' | g' - - f' - db' - - | c' - - e' - f#' - - | g' - - .",
          ". . d' f' a' - - . | . . . . . . e' g' | . . bb d' f' - - . | . . . . . . a c' |"
          ". . d' f' a' - - . | | | . . . . e' . c' ."},
         {'E', "F69", "c' . a c' - d' - -", ""}},
        {{"keys", "x - - - x? - - | x - - x? - . x? -"},
         {"roll", "1 2? 3? 4? 3? 2? 3? 4?"},
         {"bass", "1 - - - 5? - . . | 1 - - 5? - . ~ - | 1 - - - 8? - 5? . | 1 - - 5? - - 5? <"},
         {"light", "w x.......x....... z ..o...o...o...o."},
         {"drums", "k X.....o...x.....|X......o..x....o s ....x..o.....x..|....x..o.o..x... "
                   "w o.......o....... h x.o.x.o.x.o.x.oo z ..o...x...o...x."}},
        {{'A', 2, "keys wind", -2},
         {'A', 0, "keys bass drums:light kalimba:tune nylon:answer", -1.5f},
         {'a', 0, "keys pad bass drums kalimba:tune nylon:answer", -0.5f},
         {'B', 0, "keys:roll pad wind bass drums flute:tune kalimba2:answer+"},
         {'A', 4, "keys wind bass:root kalimba:tune nylon:answer", -3},
         {'A', -4, "keys pad bass drums kalimba:tune flute:tune< nylon:answer"},
         {'E', 0, "keys:hold pad wind bass:root drums:end kalimba:tune", -1}}};
    return track;
}

} // namespace music
