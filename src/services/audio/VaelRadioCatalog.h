#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

enum class VaelRadioMood : uint8_t { Chill, Upbeat };

struct VaelRadioTrack {
    std::string id; ///< its music's name
    std::string title, artist;
    float length = 0; ///< seconds
    VaelRadioMood mood = VaelRadioMood::Chill;
    Colour sky, glow; ///< of the track's cover
};

/// All tracks that the radio can play: the music of the audio library. Main thread only.
class VaelRadioCatalog {
public:
    static std::span<const VaelRadioTrack> Tracks(); ///< calm ones first
    static const VaelRadioTrack* Find(std::string_view id);
    static int Count(VaelRadioMood mood);

    static std::string Title(std::string_view id);
    /// A number made from a text, the same on all computers. Never negative.
    static int32_t Hash(std::string_view text);

    static void ResetState();
};
