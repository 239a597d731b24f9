#pragma once
#include "Game.h"
#include "engine/core/Unicode.h"
#include "services/crew/PlayerId.h"

#include <array>
#include <cmath>
#include <optional>
#include <string>
#include <vector>

enum class VaelRadioRepeat : uint8_t { Off, All, One };
enum class VaelRadioReach : uint8_t { Everywhere, Collector };

/// What the crew's radio plays: its queue, and from where it played at a moment of the shared clock. Saved
/// and sent whole; saves leave the moment out.
struct VaelRadioState {
    static constexpr int MaxQueue = 200, MaxMixes = 4, OpCount = 19;
    static constexpr int32_t MostUid = 1 << 30; ///< numbers near their end would run over in play

    struct Entry {
        std::string track, by; ///< a track's id; the player who added it, empty for none
        int32_t uid = 0;       ///< never reused

        template <class V> void Visit(V& v) {
            Text(v, track);
            Text(v, by);
            v(uid);
            if (v.Reading) v.Check(uid < MostUid, "Radio state");
        }
    };
    struct Mix {
        std::string name;
        std::vector<std::string> tracks;

        template <class V> void Visit(V& v) {
            Text(v, name);
            v.List(tracks, MaxQueue, "Radio mix", [&](auto& track) { Text(v, track); });
        }
    };

    /// What plays at one time.
    struct Moment {
        int index = -1;     ///< in the queue; −1 when that is empty
        float position = 0; ///< seconds into its track
        bool playing = false;
        bool ended = false; ///< the queue has played to its end
    };

    std::vector<Entry> queue;
    std::array<std::optional<Mix>, MaxMixes> mixes;
    int32_t index = 0; ///< the current entry
    bool playing = true;
    double anchor = 0;  ///< the time at which `index` and `position` were true
    float position = 0; ///< seconds into the entry
    VaelRadioRepeat repeat = VaelRadioRepeat::All;
    VaelRadioReach reach = VaelRadioReach::Everywhere;
    int32_t revision = 0, nextUid = 1;
    std::string by;     ///< who changed it last
    uint8_t lastOp = 0; ///< and how
    std::string lastTrack;

    template <class V> void Visit(V& v) {
        uint8_t version = 1;
        v(version);
        v.Check(version == 1, "Radio version");
        v.List(queue, MaxQueue, "Radio queue");
        v(index, playing, position, anchor, repeat, reach, revision, nextUid);
        Text(v, by);
        v(lastOp);
        Text(v, lastTrack);
        v.Check(std::isfinite(position) && std::isfinite(anchor) && repeat <= VaelRadioRepeat::One &&
                    reach <= VaelRadioReach::Collector && lastOp < OpCount,
                "Radio state");
        if (v.Reading) v.Check(revision < MostUid && nextUid < MostUid, "Radio state");
        v(mixes);
    }

private:
    /// Longer texts are cut.
    template <class V> static void Text(V& v, std::string& text) {
        v(text);
        if (v.Reading) text = CutUtf16(text, 200);
    }
};
