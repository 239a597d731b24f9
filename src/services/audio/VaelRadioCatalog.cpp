#include "services/audio/VaelRadioCatalog.h"
#include "engine/core/Unicode.h"
#include "services/audio/VaelOneShot.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace {

constexpr float ShortestTrack = 5; // seconds; shorter tracks count as this long
constexpr const char* Artist = VaelLoc::N("Lunar radio");

std::optional<std::vector<VaelRadioTrack>>& Known() {
    static std::optional<std::vector<VaelRadioTrack>> known;
    return known;
}

void Add(std::vector<VaelRadioTrack>& tracks, const std::vector<VaelMusic>& list, VaelRadioMood mood) {
    for (const VaelMusic& music : list) {
        bool twice =
            std::any_of(tracks.begin(), tracks.end(), [&](auto& track) { return track.id == music.name; });
        if (music.name.empty() || twice) continue;
        float hue = float(VaelRadioCatalog::Hash(music.name) % 1000) / 1000;
        tracks.push_back({.id = music.name,
                          .title = VaelRadioCatalog::Title(music.name),
                          .artist = Artist,
                          .length = std::max(music.length, ShortestTrack),
                          .mood = mood,
                          .sky = Colour::Hsv(hue, 0.62f, 0.34f),
                          .glow = Colour::Hsv(std::fmod(hue + 0.09f, 1.0f), 0.55f, 1)});
    }
}

} // namespace

std::span<const VaelRadioTrack> VaelRadioCatalog::Tracks() {
    auto& known = Known();
    if (!known) {
        known.emplace();
        if (auto library = VaelOneShot::Library()) {
            Add(*known, library->music, VaelRadioMood::Chill);
            Add(*known, library->upbeatMusic, VaelRadioMood::Upbeat);
        }
    }
    return *known;
}

const VaelRadioTrack* VaelRadioCatalog::Find(std::string_view id) {
    for (const VaelRadioTrack& track : Tracks())
        if (track.id == id) return &track;
    return nullptr;
}

int VaelRadioCatalog::Count(VaelRadioMood mood) {
    auto tracks = Tracks();
    return int(std::count_if(tracks.begin(), tracks.end(), [&](auto& track) { return track.mood == mood; }));
}

std::string VaelRadioCatalog::Title(std::string_view id) {
    std::string title(id);
    std::replace_if(
        title.begin(), title.end(), [](char c) { return c == '_' || c == '-'; }, ' ');
    return std::string(Trim(title));
}

int32_t VaelRadioCatalog::Hash(std::string_view text) {
    uint32_t hash = 17;
    ForEachUtf16(text, [&](auto unit) { hash = hash * 31 + uint32_t(unit); });
    return int32_t(hash & 0x7FFFFFFF);
}

void VaelRadioCatalog::ResetState() { Known().reset(); }
