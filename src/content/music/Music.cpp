#include "content/music/Music.h"
#include "content/music/band/Studio.h"
#include "content/sounds/GameSounds.h"
#include "content/sounds/Sound.h"
#include "services/audio/VaelAudioLibrary.h"

#include <algorithm>

namespace {

struct Entry {
    const music::Track& (*track)();
    const char* source; ///< the file with its notes
};
constexpr Entry Tracks[] = {
    {music::Dunes, "Dunes"},   {music::Kettle, "Kettle"},           {music::Earthlight, "Earthlight"},
    {music::Tide, "Tide"},     {music::NightShift, "NightShift"},   {music::ElbowGrease, "ElbowGrease"},
    {music::Payday, "Payday"}, {music::BroomParade, "BroomParade"}, {music::BeltLine, "BeltLine"},
};

std::vector<uint8_t> RecordFile(const music::Track& track) {
    music::Stereo record = music::Record(track);
    std::vector<float> turns(record.left.size() * 2);
    for (size_t i = 0; i < record.left.size(); i++) {
        turns[i * 2] = record.left[i];
        turns[i * 2 + 1] = record.right[i];
    }
    return WavFile(turns, 2, music::Rate);
}

} // namespace

const music::Track& music::Find(std::string_view name) {
    return std::find_if(std::begin(Tracks), std::end(Tracks),
                        [&](auto& entry) { return entry.track().name == name; })
        ->track();
}

void RegisterMusic() {
    for (const Entry& entry : Tracks) {
        // Only this track's own notes are named, so that it isn't recorded again when another track changes.
        std::string sources = "music/band music/notes/" + std::string(entry.source) + ".cpp.o";
        RegisterClip(VaelMusic::PathOf(entry.track().name), sources,
                     [&entry] { return RecordFile(entry.track()); });
    }
}

void AddMusic(VaelAudioLibrary& library) {
    for (const Entry& entry : Tracks) {
        const music::Track& track = entry.track();
        auto& list = track.lively ? library.upbeatMusic : library.music;
        list.push_back({track.name, float(music::Length(track)) / music::Rate});
    }
}
