#include "play/audio/radio/RadioWords.h"
#include "engine/core/Log.h"
#include "engine/text/TextLayout.h"
#include "rules/audio/RadioTimeline.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/text/VaelLoc.h"

#include <cmath>

namespace radio {
namespace {

constexpr std::string_view OwnMix = "'s mix"; // follows the player's name in the name of a saved mix

struct Wording {
    const char *full, *brief;
};

Wording WordingOf(const VaelRadioState& radio) {
    using Op = VaelRadioOp;
    auto N = VaelLoc::N;
    switch (Op(radio.lastOp)) {
    case Op::Play:
        return {N("{0} pressed play"), N("pressed play")};
    case Op::Pause:
        return {N("{0} paused the radio"), N("paused")};
    case Op::Toggle:
        if (radio.playing) return {N("{0} pressed play on {1}"), N("pressed play")};
        return {N("{0} paused the radio"), N("paused")};
    case Op::Next:
        return {N("{0} skipped to {1}"), N("skipped")};
    case Op::Previous:
        return {N("{0} went back to {1}"), N("went back")};
    case Op::Seek:
        return {N("{0} moved through {1}"), N("scrubbed")};
    case Op::Jump:
        return {N("{0} picked {1}"), N("picked a track")};
    case Op::Add:
        return {N("{0} added {1}"), N("added a track")};
    case Op::AddNext:
        return {N("{0} queued {1} next"), N("queued a track")};
    case Op::Remove:
        return {N("{0} took out {1}"), N("took a track out")};
    case Op::Move:
        return {N("{0} moved {1}"), N("moved a track")};
    case Op::Clear:
        return {N("{0} cleared what was coming"), N("cleared the queue")};
    case Op::Shuffle:
        return {N("{0} shuffled what's coming"), N("shuffled")};
    case Op::Repeat:
        if (radio.repeat == VaelRadioRepeat::Off) return {N("{0} set repeat off"), N("changed repeat")};
        if (radio.repeat == VaelRadioRepeat::All) return {N("{0} set repeat to all"), N("changed repeat")};
        return {N("{0} set repeat to one track"), N("changed repeat")};
    case Op::Reach:
        if (radio.reach == VaelRadioReach::Everywhere)
            return {N("{0} put the radio in every helmet"), N("went live everywhere")};
        return {N("{0} put the radio on the Collector's speakers"), N("moved it to the speakers")};
    case Op::SaveMix:
        return {N("{0} saved the queue as a mix"), N("saved a mix")};
    case Op::LoadMix:
        return {N("{0} loaded a mix"), N("loaded a mix")};
    case Op::Playlist:
        if (Mood(radio) == VaelRadioMood::Upbeat)
            return {N("{0} put on the not chill playlist"), N("put on the not chill playlist")};
        return {N("{0} put on the chill playlist"), N("put on the chill playlist")};
    case Op::AllTracks:
        break;
    }
    return {N("{0} queued every track"), N("queued everything")};
}

} // namespace

std::string Clock(float seconds) {
    int whole = std::isfinite(seconds) && seconds > 0 ? int(seconds) : 0;
    return Format("{}:{:02}", whole / 60, whole % 60);
}

std::string PlayerName(std::string_view player) {
    if (player.empty()) return std::string(VaelLoc::T("The radio"));
    // In most languages the verb after "you" differs from that after a name, so all languages except English
    // show the player's own name.
    if (player == VaelCrew::LocalPlayerId() && !VaelLoc::IsEnglish())
        return EscapeTags(VaelOnline::PersonaName());
    return VaelLobby::PlayerName(PlayerId(player));
}

std::string AddedBy(std::string_view player) { return VaelLoc::F("Added by {0}", PlayerName(player)); }

std::string LastChange(const VaelRadioState& radio) {
    const VaelRadioTrack* track = VaelRadioCatalog::Find(radio.lastTrack);
    return VaelLoc::F(WordingOf(radio).full, PlayerName(radio.by),
                      track ? std::string_view(track->title) : VaelLoc::T("a track"));
}

std::string LastChangeInShort(const VaelRadioState& radio) {
    return VaelLoc::F("<color=#FBB139>DJ</color>  {0} · {1}", PlayerName(radio.by),
                      VaelLoc::T(WordingOf(radio).brief));
}

std::string MixName() {
    std::string name = VaelOnline::PersonaName();
    return name.empty() ? "" : name.append(OwnMix);
}

std::string MixTitle(std::string_view name, int slot) {
    if (name == Format("Mix {}", slot + 1)) return VaelLoc::F("Mix {0}", slot + 1);
    if (!name.ends_with(OwnMix)) return EscapeTags(name);
    name.remove_suffix(OwnMix.size());
    return VaelLoc::F("{0}'s mix", EscapeTags(name));
}

} // namespace radio
