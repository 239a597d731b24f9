#include "world/player/WorldScores.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "world/VaelWorld.h"
#include "world/save/WorldProgress.h"

#include <algorithm>

namespace {

constexpr double LongestStep = 20; // metres; a player can't walk farther in one physics step

} // namespace

WorldScores::WorldScores(VaelWorld& world) : world(world) {}

const PlayerScore& WorldScores::Of(PlayerId player) const {
    static const PlayerScore None;
    auto found = std::ranges::find(scores, player, &PlayerScore::player);
    return found == scores.end() ? None : *found;
}

PlayerScore& WorldScores::At(PlayerId player) {
    auto found = std::ranges::find(scores, player, &PlayerScore::player);
    return found == scores.end() ? scores.emplace_back(PlayerScore{player}) : *found;
}

void WorldScores::AddKilograms(PlayerId player, double kilograms) { At(player).kilograms += kilograms; }

void WorldScores::AddDistance(PlayerId player, double metres) {
    if (metres > 0 && metres <= LongestStep && player) At(player).distance += metres;
}

void WorldScores::NoteCrewScore(const PlayerScore& told) {
    if (!told.player || !told.Sound() || told.player == PlayerId::CrewSink()) return;
    PlayerScore& kept = At(told.player);
    if (told.sections > kept.sections || told.kilograms > kept.kilograms || told.distance > kept.distance)
        world.progress.MarkDirty();
    kept.sections = std::max(kept.sections, told.sections);
    kept.kilograms = std::max(kept.kilograms, told.kilograms);
    kept.distance = std::max(kept.distance, told.distance);
}

void WorldScores::RecordCleaning(const VaelRegions& regions, Vec3 direction, PlayerId player) {
    regionHint = regionHint < 0 ? regions.Find(direction) : regions.Nearest(Normalize(direction), regionHint);
    lastCleaners.resize(size_t(regions.Count()));
    const PlayerScore* score = &At(player); // may add a score, which moves the others in memory
    lastCleaners[size_t(regionHint)] = int(score - scores.data()) + 1;
}

PlayerId WorldScores::LastCleaner(int region) const {
    if (region < 0 || region >= int(lastCleaners.size()) || lastCleaners[size_t(region)] == 0) return {};
    return scores[size_t(lastCleaners[size_t(region)]) - 1].player;
}

void WorldScores::CreditSection(int region, bool nothingToClean) {
    PlayerId cleaner = LastCleaner(region);
    if (!cleaner) return;
    if (!nothingToClean) At(cleaner).sections++;
    lastCleaners[size_t(region)] = 0;
}

void WorldScores::Restore(const VaelLooseDustSnapshot& from) {
    scores = from.scores;
    lastCleaners.clear();
}

void WorldScores::Snapshot(VaelLooseDustSnapshot& to) const {
    std::ranges::copy_if(scores, std::back_inserter(to.scores), [](const PlayerScore& score) {
        bool any = score.kilograms > 0 || score.sections > 0 || score.distance > 0;
        return any && score.player && score.player != PlayerId::CrewSink();
    });
}
