#include "content/music/Music.h"

namespace music {

const Track& BroomParade() {
    static const Track track{
        "broom_parade",
        true,
        4,
        104,
        0.64f,
        0.5f,
        "Bb",
        {{'A', "Bb69 | Bb69/D Dbdim7 | Cm7 | F9 | Bb69 | Bb9 | Eb69 Ebm6 | F9sus Bb69",
          "f' - d' f' g' - f' . | d' - f' . e' - g' . | eb' - c' eb' bb' - g' . | c' - a . eb' - - . |"
          "f' - d' f' g' - bb' . | ab' - f' . d' - - . | g' bb' gb' eb' | c' - f' - d' - - .",
          "| . . . . . . . g | | . . . . . . . c | | . . . . . . . ab | | . . . . . . f bb,"},
         {'a', "=A7 F9sus Bb69",
          "=A4 f' - d' f' bb' - g' bb' | ab' - f' ab' d'' - - . | c'' bb' gb' eb' | c' - f' - bb' - - .",
          "=A7 . . . . . f d bb,"},
         {'B', "Ebmaj9 | Edim7 | Bb69/F | G9 | Cm7 | F9 | Dm7 G7b9 | Cm7 F13",
          "g' - - - bb' - - - | bb' - - - g' - - - | f' - - - d' - - - | f' - - - b - - - |"
          "eb' - - - g' - eb' - | c' - - - a - - - | d' - - - f' - - - | g' - - - d' - - .",
          ". . . . . . bb d' | . . . . . . g bb | . . . . . . g bb | . . . . . . d' a |"
          ". . . . . . d' bb | . . . . . . eb' g' | | . . . . . . a eb'"},
         {'E', "Bb69", "f' - d' f' bb' - - -", ". . . . . f . bb,"}},
        {{"clav", ". . x? . . . x? . | . . x? . . . y? y"},
         {"keys", ". . x - . . x? - | . . x - . . x? -"},
         {"bass", "1 - . . 5 - . . | 1 - . . 5 - ~ -"},
         {"light", "k X.......X....... s ....o.......o.oo w x.......x......."},
         {"drums",
          "k X.......X....... s ....X..o....X.oo|..o.X.o.o.o.X.oo w x.......x....... h ....x.......x... "
          "z x.o.x.o.x.o.x.o. t ................|..............x."}},
        {{'A', 2, "bass drums:light", -2},
         {'A', 0, "bass drums:light clav whistle:tune nylon:answer", -1},
         {'A', 0, "bass drums keys clav whistle:tune kalimba:tune< nylon:answer"},
         {'B', 0, "bass drums keys pad flute:tune kalimba:answer"},
         {'A', 4, "drums:light nylon:tune- bass:root", -2.5f},
         {'A', -4, "bass drums keys clav pad whistle:tune flute2:tune- kalimba:tune< nylon:answer"},
         {'a', 0, "bass drums keys clav pad whistle:tune flute2:tune- nylon:answer"},
         {'E', 0, "keys:hold pad bass:root drums:end whistle:tune nylon:answer", -1}}};
    return track;
}

} // namespace music
