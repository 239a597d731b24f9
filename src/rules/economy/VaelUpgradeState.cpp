#include "rules/economy/VaelUpgradeState.h"
#include "Game.h"
#include "engine/core/Reader.h"
#include "engine/core/Unicode.h"
#include "engine/core/Writer.h"

namespace {

constexpr int MostLevels = 1024;
constexpr size_t LongestId = 128;

void AddText(Fnv64& hash, std::string_view text) {
    ForEachUtf16(text, [&](uint16_t unit) { hash.Add(unit); });
    hash.Add(uint32_t(-1));
}

void WriteLevels(Writer& to, const VaelUpgradeState::Levels& levels) {
    to.Int32(int32_t(levels.size()));
    for (auto& [id, level] : levels) to.Text(id), to.Int32(level);
}

VaelUpgradeState::Levels ReadLevels(Reader& from) {
    VaelUpgradeState::Levels levels;
    for (int left = from.Count("Upgrade levels", MostLevels, 5); left > 0; left--) {
        std::string id = from.Text();
        int32_t level = from.Int32();
        if (Utf16Length(id) <= LongestId) levels[std::move(id)] = level;
    }
    return levels;
}

} // namespace

Fnv64 VaelUpgradeState::Hash(Fnv64 hash) const {
    hash.Add(uint32_t(inventoryTier));
    int end = -2; // tells where one list ends and the next begins
    for (const Levels* levels : {&tools, &containers, &tree}) {
        for (auto& [id, level] : *levels) AddText(hash, id), hash.Add(uint32_t(level));
        hash.Add(uint32_t(end--));
    }
    return hash;
}

void VaelUpgradeState::Write(Writer& to) const {
    to.Int32(inventoryTier);
    for (const Levels* levels : {&tools, &containers, &tree}) WriteLevels(to, *levels);
}

VaelUpgradeState VaelUpgradeState::Read(Reader& from) {
    VaelUpgradeState state;
    state.inventoryTier = from.Int32();
    for (Levels* levels : {&state.tools, &state.containers, &state.tree}) *levels = ReadLevels(from);
    return state;
}
