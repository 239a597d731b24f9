#include "content/music/Music.h"

namespace music {

// A slow, calm track for watching the Earth over the horizon.
const Track& Earthlight() {
    static const Track track{
        "earthlight",
        false,
        4,
        72,
        0.5f,
        0.56f,
        "Eb",
        {{'A', "Eb69 | Gm7 | Abmaj9 | Abm6 | Eb69 | Cm7 | Fm7 Bb9sus | Eb69",
          "bb - - eb' - - g' - | f' - - d' - - - - | c' - - eb' - - g' - | f' - - b - - - - |"
          "bb - - eb' - - bb' - | g' - - eb' - - c' - | ab - - c' eb' - c' - | eb' .",
          "| . . . . . . bb f | | . . . . . . ab f | | | | . . . . . bb . eb"},
         {'a', "=A7 Eb69",
          "bb - - eb' - - bb' - | f' - - g' - f' d' - | eb' - - g' - - c'' - | b' - - ab' - - f' - |"
          "g' - - eb' - - bb' - | g' - - eb' - - c' - | ab - - c' eb' - f' - | eb' .",
          "=A7 . . . . . bb . eb"},
         {'B', "Abmaj9 | Gm7 | Fm9 | Eb69 | Abmaj9 | Abm6 | Gm7 C9 | Fm9 Bb9sus",
          "eb' - - - c' - - - | d' - - - bb - - - | c' - - - - - ab c' | bb - - - - - - - |"
          "eb' - - - g' - - - | f' - - - eb' - - - | d' - - - e' - - - | f' - - - eb' - - .",
          "| . . . . . . f d | | . . . . g bb eb' . | | | | . . . . . . f bb,"},
         {'E', "Eb69", "bb - - eb' - - g' -", ""}},
        {{"keys", "1? - 3? - 2? - 4? - | 1? - 3? - 4? - 2? -"},
         {"bass", "1 - - - - - 5? - | 1 - - - 5? - ~ -"},
         {"light", "w x.......x....... z ..o...o...o...o."},
         {"drums",
          "k X.........o.....|X......o........ w ....o.......o... r ........x....... z ..o...x...o...x."}},
        {{'A', 2, "pad wind keys", -2.5f},
         {'A', 0, "pad wind keys bass:root flute:tune nylon:answer", -1.5f},
         {'B', 0, "pad wind keys bass drums kalimba:tune nylon:answer"},
         {'a', 4, "wind keys bass:root kalimba:tune nylon:answer", -2},
         {'a', -4, "pad wind keys bass drums flute:tune kalimba:tune+< nylon:answer", -0.5f},
         {'E', 0, "keys:hold pad wind bass:root drums:end flute:tune", -1.5f}}};
    return track;
}

} // namespace music
