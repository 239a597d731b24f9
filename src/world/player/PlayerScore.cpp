#include "world/player/PlayerScore.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "world/tools/WorldInventories.h"

#include <cmath>

bool PlayerScore::Sound() const {
    return sections >= 0 && kilograms >= 0 && std::isfinite(kilograms) && distance >= 0 &&
           std::isfinite(distance);
}

void PlayerScore::Write(Writer& to) const {
    to.Text(player);
    to.Double(kilograms);
    to.Int32(sections);
    to.Double(distance);
}

PlayerScore PlayerScore::Read(Reader& from) {
    PlayerScore score;
    score.player = from.Text();
    Require(WorldInventories::ValidInventoryId(score.player), "Score player");
    score.kilograms = from.Double();
    score.sections = from.Int32();
    score.distance = from.Double();
    return score;
}
