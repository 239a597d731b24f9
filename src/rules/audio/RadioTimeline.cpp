#include "rules/audio/RadioTimeline.h"
#include "engine/maths/Random.h"

#include <algorithm>
#include <utility>

namespace radio {
namespace {

using Op = VaelRadioOp;

constexpr float UnknownLength = 180; // seconds that a track takes if the catalogue doesn't know it
constexpr float RestartAfter = 3;    // seconds played after which "previous" starts the same track again
constexpr float BeforeEnd = 0.5f;    // seconds; a listener can't seek closer than this to a track's end
constexpr size_t LongestMixName = 32;

int Count(const VaelRadioState& radio) { return int(radio.queue.size()); }
float Length(const VaelRadioState& radio, int index) {
    return radio::Length(radio.queue[size_t(index)].track);
}

std::string CurrentTrack(const VaelRadioState& radio) {
    if (radio.queue.empty()) return {};
    return radio.queue[size_t(std::clamp(radio.index, 0, Count(radio) - 1))].track;
}

// Starts a new queue with those of these tracks that are in the catalogue, as many as fit.
void Fill(VaelRadioState& radio, const std::vector<std::string>& tracks) {
    radio.queue.clear();
    for (const std::string& track : tracks) {
        if (!VaelRadioCatalog::Find(track) || Count(radio) == VaelRadioState::MaxQueue) continue;
        radio.queue.push_back({track, "", radio.nextUid++});
    }
    radio.index = 0;
    radio.position = 0;
    radio.playing = !radio.queue.empty();
}

std::vector<std::string> TracksOf(std::optional<VaelRadioMood> mood) {
    std::vector<std::string> tracks;
    for (const VaelRadioTrack& track : VaelRadioCatalog::Tracks())
        if (!mood || track.mood == *mood) tracks.push_back(track.id);
    return tracks;
}

bool Start(VaelRadioState& radio, int index) {
    radio.index = index;
    radio.position = 0;
    return radio.playing = true;
}

bool Previous(VaelRadioState& radio) {
    if (radio.position > RestartAfter) return Start(radio, radio.index);
    return Start(radio, radio.index > 0 ? radio.index - 1 : Count(radio) - 1);
}

bool Add(VaelRadioState& radio, const std::string& track, std::string_view player, bool next) {
    if (!VaelRadioCatalog::Find(track) || Count(radio) >= VaelRadioState::MaxQueue) return false;
    bool first = radio.queue.empty();
    auto place = next && !first ? radio.queue.begin() + radio.index + 1 : radio.queue.end();
    radio.queue.insert(place, {track, std::string(player), radio.nextUid++});
    return !first || Start(radio, 0);
}

void Remove(VaelRadioState& radio, int index) {
    radio.queue.erase(radio.queue.begin() + index);
    if (index < radio.index)
        radio.index--;
    else if (index == radio.index)
        radio.position = 0;
    if (radio.index >= Count(radio)) radio.index = 0;
    if (radio.queue.empty()) radio.playing = false;
}

bool Move(VaelRadioState& radio, int from, int to) {
    to = std::clamp(to, 0, Count(radio) - 1);
    if (from == to) return false;
    int32_t playing = radio.queue[size_t(radio.index)].uid;
    auto entry = radio.queue.begin() + from, place = radio.queue.begin() + to;
    if (from < to)
        std::rotate(entry, entry + 1, place + 1);
    else
        std::rotate(place, entry, entry + 1);
    radio.index = IndexOf(radio, playing);
    return true;
}

bool Shuffle(VaelRadioState& radio, int32_t seed) {
    int first = radio.index + 1;
    if (first > Count(radio) - 2) return false;
    SeededRandom random(seed);
    for (int last = Count(radio) - 1; last > first; last--)
        std::swap(radio.queue[size_t(random.Next(first, last + 1))], radio.queue[size_t(last)]);
    return true;
}

bool SaveMix(VaelRadioState& radio, int slot, std::string_view name) {
    if (slot < 0 || slot >= VaelRadioState::MaxMixes || radio.queue.empty()) return false;
    name = Trim(name);
    VaelRadioState::Mix mix{name.empty() ? "Mix " + std::to_string(slot + 1)
                                         : std::string(CutUtf16(name, LongestMixName))};
    for (const auto& entry : radio.queue) mix.tracks.push_back(entry.track);
    radio.mixes[size_t(slot)] = std::move(mix);
    return true;
}

bool LoadMix(VaelRadioState& radio, int slot) {
    if (slot < 0 || slot >= VaelRadioState::MaxMixes) return false;
    const auto& mix = radio.mixes[size_t(slot)];
    if (!mix || mix->tracks.empty()) return false;
    Fill(radio, mix->tracks);
    return true;
}

bool Playlist(VaelRadioState& radio, VaelRadioMood mood, int32_t seed) {
    std::vector<std::string> tracks = TracksOf(mood);
    if (tracks.empty()) return false;
    SeededRandom random(seed);
    for (int left = int(tracks.size()); left >= 2; left--)
        std::swap(tracks[size_t(random.Next(0, left))], tracks[size_t(left - 1)]);
    Fill(radio, tracks);
    return true;
}

template <class T> bool Set(T& value, T wanted) { return std::exchange(value, wanted) != wanted; }

// Carries out a command. Sets `track` to the one that the command adds, removes or moves, and empties it when
// a mix is saved.
bool Do(VaelRadioState& radio, const VaelRadioCommand& command, std::string_view player, std::string& track) {
    int entry = IndexOf(radio, command.a);
    auto about = [&](std::string other) { track = std::move(other); };
    switch (command.op) {
    case Op::Play:
        if (radio.queue.empty()) return false;
        radio.playing = true;
        return true;
    case Op::Pause:
        return Set(radio.playing, false);
    case Op::Toggle:
        if (radio.queue.empty()) return false;
        radio.playing = !radio.playing;
        return true;
    case Op::Next:
        return !radio.queue.empty() && Start(radio, Next(radio, radio.index, true));
    case Op::Previous:
        return !radio.queue.empty() && Previous(radio);
    case Op::Seek:
        if (radio.queue.empty()) return false;
        radio.position = std::clamp(command.f, 0.0f, std::max(Length(radio, radio.index) - BeforeEnd, 0.0f));
        return true;
    case Op::Jump:
        return entry >= 0 && Start(radio, entry);
    case Op::Add:
    case Op::AddNext:
        about(command.text);
        return Add(radio, command.text, player, command.op == Op::AddNext);
    case Op::Remove:
        if (entry < 0) return false;
        about(radio.queue[size_t(entry)].track);
        Remove(radio, entry);
        return true;
    case Op::Move:
        if (entry < 0) return false;
        about(radio.queue[size_t(entry)].track);
        return Move(radio, entry, command.b);
    case Op::Clear:
        if (Count(radio) < 2) return false;
        radio.queue = {radio.queue[size_t(radio.index)]};
        radio.index = 0;
        return true;
    case Op::Shuffle:
        return Shuffle(radio, command.a);
    case Op::Repeat:
        return Set(radio.repeat, VaelRadioRepeat(std::clamp(command.a, 0, 2)));
    case Op::Reach:
        return Set(radio.reach, command.a > 0 ? VaelRadioReach::Collector : VaelRadioReach::Everywhere);
    case Op::SaveMix:
        about({});
        return SaveMix(radio, command.a, command.text);
    case Op::LoadMix:
        return LoadMix(radio, command.a);
    case Op::AllTracks:
        Fill(radio, TracksOf({}));
        return true;
    case Op::Playlist:
        return Playlist(radio, command.a > 0 ? VaelRadioMood::Upbeat : VaelRadioMood::Chill, command.b);
    }
    return false;
}

// Whether a command is about the track that plays after it. `VaelRadioState::lastTrack` then names that
// track, for messages about the command.
bool ChangesTrack(Op op) {
    return op == Op::Play || op == Op::Toggle || op == Op::Next || op == Op::Previous || op == Op::Seek ||
           op == Op::Jump || op == Op::LoadMix || op == Op::AllTracks || op == Op::Playlist;
}

} // namespace

float Length(std::string_view track) {
    const VaelRadioTrack* known = VaelRadioCatalog::Find(track);
    return known ? known->length : UnknownLength;
}

int IndexOf(const VaelRadioState& radio, int32_t uid) {
    for (int i = 0; i < Count(radio); i++)
        if (radio.queue[size_t(i)].uid == uid) return i;
    return -1;
}

const VaelRadioState::Entry* EntryAt(const VaelRadioState& radio, int index) {
    return index >= 0 && index < int(radio.queue.size()) ? &radio.queue[size_t(index)] : nullptr;
}

int Next(const VaelRadioState& radio, int index, bool skip) {
    if (radio.queue.empty()) return -1;
    if (!skip && radio.repeat == VaelRadioRepeat::One) return index;
    if (index + 1 < Count(radio)) return index + 1;
    return skip || radio.repeat == VaelRadioRepeat::All ? 0 : -1;
}

std::optional<VaelRadioMood> Mood(const VaelRadioState& radio) {
    std::optional<VaelRadioMood> mood;
    for (const auto& entry : radio.queue) {
        const VaelRadioTrack* track = VaelRadioCatalog::Find(entry.track);
        if (!track) continue;
        if (mood.value_or(track->mood) != track->mood) return std::nullopt;
        mood = track->mood;
    }
    return mood;
}

VaelRadioState::Moment Resolve(const VaelRadioState& radio, double now) {
    if (radio.queue.empty()) return {};
    int start = std::clamp(radio.index, 0, Count(radio) - 1), current = start;
    if (!radio.playing) return {start, std::clamp(radio.position, 0.0f, Length(radio, start)), false, false};

    double time = std::max(now - radio.anchor, 0.0) + double(radio.position), round = 0;
    for (int steps = 3 * Count(radio) + 4; steps > 0; steps--) {
        float length = Length(radio, current);
        int next = Next(radio, current, false);
        if (next < 0) {
            bool ended = time >= double(length);
            return {current, ended ? length : float(time), !ended, ended};
        }
        double step = std::max(double(length - Crossfade), 1.0);
        if (time < step) return {current, float(time), true, false};
        round += step;
        time -= step;
        if (next == start) { // one round is complete: skips all further whole ones
            time = std::fmod(time, round);
            round = 0;
        }
        current = next;
    }
    return {current, 0, true, false};
}

void Settle(VaelRadioState& radio, double now) {
    VaelRadioState::Moment moment = Resolve(radio, now);
    radio.anchor = now;
    radio.index = std::max(moment.index, 0);
    radio.position = moment.position;
    if (moment.ended) {
        radio.playing = false;
        radio.index = 0;
        radio.position = 0;
    }
}

void Default(VaelRadioState& radio, double now) {
    Fill(radio, TracksOf(VaelRadioMood::Chill));
    radio.playing = true;
    radio.anchor = now;
    radio.repeat = VaelRadioRepeat::All;
    radio.reach = VaelRadioReach::Everywhere;
    radio.by.clear();
    radio.lastOp = uint8_t(Op::AllTracks);
    radio.lastTrack = CurrentTrack(radio);
}

bool Apply(VaelRadioState& radio, const VaelRadioCommand& command, std::string_view player, double now) {
    Settle(radio, now);
    std::string track = CurrentTrack(radio);
    if (!Do(radio, command, player, track)) return false;
    if (ChangesTrack(command.op)) track = CurrentTrack(radio);
    radio.revision++;
    radio.by = player;
    radio.lastOp = uint8_t(command.op);
    radio.lastTrack = std::move(track);
    return true;
}

void Mend(VaelRadioState& radio) {
    auto unknown = [](const std::string& track) { return !VaelRadioCatalog::Find(track); };
    bool inside = radio.index >= 0 && radio.index < Count(radio);
    int32_t playing = inside ? radio.queue[size_t(radio.index)].uid : 0;
    std::erase_if(radio.queue, [&](auto& entry) { return unknown(entry.track); });
    for (auto& mix : radio.mixes)
        if (mix) std::erase_if(mix->tracks, unknown);

    int index = IndexOf(radio, playing);
    radio.position = index >= 0 ? std::max(radio.position, 0.0f) : 0;
    radio.index = std::max(index, 0);
    radio.playing = radio.playing && !radio.queue.empty();
    radio.nextUid = std::max(radio.nextUid, 1);
    for (const auto& entry : radio.queue) radio.nextUid = std::max(radio.nextUid, entry.uid + 1);
    if (std::max(radio.nextUid, radio.revision) < VaelRadioState::MostUid / 2) return;
    // Only a damaged record has such high numbers. Counting anew makes it fit to be saved.
    radio.nextUid = 1;
    radio.revision = 0;
    for (auto& entry : radio.queue) entry.uid = radio.nextUid++;
}

} // namespace radio
