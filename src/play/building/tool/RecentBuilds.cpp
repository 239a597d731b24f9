#include "play/building/tool/RecentBuilds.h"
#include "Game.h"
#include "engine/core/Preferences.h"

#include <algorithm>
#include <charconv>
#include <ranges>
#include <string>

static constexpr const char* Key = "Vael build recent";
static constexpr size_t Most = 8;

std::vector<int> RecentBuilds::All() {
    std::vector<int> kinds;
    std::string kept = Preferences::GetText(Key);
    for (auto item : std::views::split(kept, ',')) {
        std::string_view text(item.begin(), item.end());
        int kind = 0;
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), kind);
        bool whole = error == std::errc() && end == text.data() + text.size();
        if (whole && std::ranges::find(kinds, kind) == kinds.end()) kinds.push_back(kind);
    }
    return kinds;
}

void RecentBuilds::Note(int kind) {
    std::vector<int> kinds = All();
    if (!kinds.empty() && kinds.front() == kind) return;
    std::erase(kinds, kind);
    kinds.insert(kinds.begin(), kind);
    kinds.resize(std::min(kinds.size(), Most));
    std::string text;
    for (int one : kinds) text += (text.empty() ? "" : ",") + std::to_string(one);
    Preferences::SetText(Key, text);
    Preferences::Save();
}
