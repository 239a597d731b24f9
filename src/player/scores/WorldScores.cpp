#include "player/scores/WorldScores.h"
#include "dust/sections/WorldSections.h"
#include "world/VaelWorld.h"
#include "world/regions/VaelRegions.h"

WorldScores::WorldScores(VaelWorld& world) : world(world) {}

WorldScores::PlayerScore& WorldScores::Of(std::string_view player) {
    for (PlayerScore& score : scores) {
        if (score.player == player) return score;
    }
    scores.push_back({std::string(player)});
    return scores.back();
}

void WorldScores::RecordCleaning(Vec3 direction, std::string_view player) {
    const auto& regions = world.sections.Regions();
    if (!regions) return;
    regionHint =
        regionHint < 0 ? regions->Find(direction) : regions->Nearest(Normalize(direction), regionHint);
    lastCleaners.resize(size_t(regions->Count()));
    size_t place = size_t(&Of(player) - scores.data());
    if (place < 255) lastCleaners[size_t(regionHint)] = uint8_t(place + 1);
}

std::string_view WorldScores::LastCleaner(int region) const {
    if (region < 0 || region >= int(lastCleaners.size()) || lastCleaners[size_t(region)] == 0) return {};
    return scores[lastCleaners[size_t(region)] - 1u].player;
}

void WorldScores::CreditSection(int region, bool nothingToClean) {
    std::string_view cleaner = LastCleaner(region);
    if (cleaner.empty()) return;
    if (!nothingToClean) Of(cleaner).sections++;
    lastCleaners[size_t(region)] = 0;
}
