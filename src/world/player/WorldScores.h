#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/PlayerScore.h"
#include "world/Topic.h"

#include <vector>

class VaelRegions;
class VaelWorld;
struct VaelLooseDustSnapshot;

/// What each player cleaned, walked and completed in this world. Owned by the world; main thread only.
class WorldScores : public Topic {
public:
    explicit WorldScores(VaelWorld& world);

    const std::vector<PlayerScore>& All() const { return scores; }
    /// A player's score; all 0 when they have none yet.
    const PlayerScore& Of(PlayerId player) const;

    void AddKilograms(PlayerId player, double kilograms);
    /// Adds the way of one physics step. More than a person can walk in it is a jump to another place, and
    /// doesn't count.
    void AddDistance(PlayerId player, double metres);
    /// What a crewmate says of themselves: it only ever raises their score.
    void NoteCrewScore(const PlayerScore& told);

    /// A player took dust in a direction: the region there remembers who was last.
    void RecordCleaning(const VaelRegions& regions, Vec3 direction, PlayerId player);
    /// Who cleaned a region last since the world was loaded; empty when nobody did.
    PlayerId LastCleaner(int region) const;
    /// A region was finished: its last cleaner gets a section, unless there was nothing to clean.
    void CreditSection(int region, bool nothingToClean);

    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    PlayerScore& At(PlayerId player); ///< made when missing

    VaelWorld& world;
    std::vector<PlayerScore> scores;
    std::vector<int> lastCleaners; ///< place in `scores` + 1, for each region
    int regionHint = -1;
};
