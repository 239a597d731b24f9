#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <string>
#include <string_view>
#include <vector>

class VaelWorld;

/// What each player cleaned, walked and completed. Owned by the world; main thread only.
class WorldScores {
public:
    explicit WorldScores(VaelWorld& world);

    struct PlayerScore {
        std::string player;
        double kilograms = 0, distance = 0;
        int sections = 0;
    };
    const std::vector<PlayerScore>& All() const { return scores; }
    /// A player's score; made when missing.
    PlayerScore& Of(std::string_view player);

    /// A player took dust here: the region remembers who was last.
    void RecordCleaning(Vec3 direction, std::string_view player);
    /// Who cleaned a region last; empty when nobody did.
    std::string_view LastCleaner(int region) const;
    /// A region was finished: its last cleaner gets a section, unless there was nothing to clean.
    void CreditSection(int region, bool nothingToClean);

private:
    VaelWorld& world;
    std::vector<PlayerScore> scores;
    std::vector<uint8_t> lastCleaners; ///< place in `scores` + 1, for each region
    int regionHint = -1;
};
