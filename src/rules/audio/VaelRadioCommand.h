#pragma once
#include "Game.h"
#include "engine/core/Unicode.h"

#include <cmath>
#include <cstdint>
#include <string>

/// What listeners can do to the radio. The values are saved and sent.
enum class VaelRadioOp : uint8_t {
    Play,
    Pause,
    Toggle,
    Next,
    Previous,
    Seek,    ///< f: seconds into the track
    Jump,    ///< a: uid
    Add,     ///< text: track
    AddNext, ///< text: track
    Remove,  ///< a: uid
    Move,    ///< a: uid, b: its new place
    Clear,   ///< all but what plays
    Shuffle, ///< a: seed; what comes after the current entry
    Repeat,  ///< a: mode
    Reach,   ///< a: 1 for the speakers alone
    SaveMix, ///< a: slot, text: name
    LoadMix, ///< a: slot
    AllTracks,
    Playlist, ///< a: mood, b: seed
};

/// One change of the radio by a listener. An operation reads only the values named beside it.
struct VaelRadioCommand {
    VaelRadioOp op = VaelRadioOp::Play;
    int32_t a = 0, b = 0;
    float f = 0;
    std::string text;

    template <class V> void Visit(V& v) {
        v(op, a, b, f, text);
        v.Check(op <= VaelRadioOp::Playlist && std::isfinite(f) && Utf16Length(text) <= 200, "Radio command");
    }
};
