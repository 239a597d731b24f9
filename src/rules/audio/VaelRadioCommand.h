#pragma once
#include "Game.h"
#include "engine/core/Unicode.h"

#include <cmath>
#include <cstdint>
#include <string>

/// What listeners can do to the radio. The values are saved and sent. A uid is that of an entry in the queue.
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
    Move,    ///< a: uid, b: its new index in the queue
    Clear,   ///< removes all but the current entry
    Shuffle, ///< a: seed; mixes the entries after the current one
    Repeat,  ///< a: `VaelRadioRepeat`
    Reach,   ///< a: 1 if only the collector's speakers play, 0 for everywhere
    SaveMix, ///< a: slot, text: name
    LoadMix, ///< a: slot
    AllTracks,
    Playlist, ///< a: `VaelRadioMood`, b: seed
};

/// A listener's command to the radio. Each operation uses only the values named beside it above.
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
