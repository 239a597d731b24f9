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

/// The queue of the crew's radio, and what it played at one moment of the shared clock; from this, each
/// player's computer works out what plays now. Saved and sent as a whole, but saves set `anchor` to 0.
struct VaelRadioState {
    static constexpr int MaxQueue = 200, MaxMixes = 4, OpCount = 19;
    /// Ids and revisions from this number on are refused on reading, so that counting on can't overflow.
    static constexpr int32_t MostUid = 1 << 30;

    struct Entry {
        std::string track, by; ///< the track's id; the id of the player who added it, or empty
        int32_t uid = 0;       ///< a new number for each entry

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

    /// What plays at a given moment.
    struct Moment {
        int index = -1;     ///< in the queue; −1 when that is empty
        float position = 0; ///< seconds into its track
        bool playing = false;
        bool ended = false; ///< the queue has played to its end
    };

    std::vector<Entry> queue;
    std::array<std::optional<Mix>, MaxMixes> mixes;
    int32_t index = 0; ///< the entry that played at the time `anchor`, as a position in the queue
    bool playing = true;
    /// Time of the shared clock, in seconds, to which `index` and `position` belong.
    double anchor = 0;
    float position = 0; ///< seconds into that entry
    VaelRadioRepeat repeat = VaelRadioRepeat::All;
    VaelRadioReach reach = VaelRadioReach::Everywhere;
    int32_t revision = 0, nextUid = 1;
    std::string by;     ///< id of the player who made the last change
    uint8_t lastOp = 0; ///< what that player did, a `VaelRadioOp`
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
    /// Cuts texts that are too long.
    template <class V> static void Text(V& v, std::string& text) {
        v(text);
        if (v.Reading) text = CutUtf16(text, 200);
    }
};
