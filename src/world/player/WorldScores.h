#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/PlayerScore.h"
#include "world/Topic.h"

#include <vector>

class VaelRegions;
class VaelWorld;
struct VaelLooseDustSnapshot;

/// How much dust each player has cleaned in this world, how far they have walked, and how many sections they
/// have finished. Owned by the world; main thread only.
class WorldScores : public Topic {
public:
    explicit WorldScores(VaelWorld& world);

    const std::vector<PlayerScore>& All() const { return scores; }
    /// A player's score; all 0 when they have none yet.
    const PlayerScore& Of(PlayerId player) const;

    void AddKilograms(PlayerId player, double kilograms);
    /// Adds the distance walked in one physics step. More than 20 m is a jump to another place, and doesn't
    /// count.
    void AddDistance(PlayerId player, double metres);
    /// Takes over a score that a crewmate's computer reports. It can only raise theirs.
    void NoteCrewScore(const PlayerScore& told);

    /// Notes who cleaned last in the region that lies in a direction from the world's centre.
    void RecordCleaning(const VaelRegions& regions, Vec3 direction, PlayerId player);
    /// Who last cleaned an unfinished region since the world was loaded; empty if nobody did.
    PlayerId LastCleaner(int region) const;
    /// Adds a finished region to the score of its last cleaner, unless there was nothing to clean.
    void CreditSection(int region, bool nothingToClean);

    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    PlayerScore& At(PlayerId player); ///< adds a score if the player has none

    VaelWorld& world;
    std::vector<PlayerScore> scores;
    std::vector<int> lastCleaners; ///< for each region: index in `scores` + 1, or 0 for nobody
    int regionHint = -1;
};
