#pragma once
#include "content/music/band/Waves.h"

namespace music {

/// A track as it is heard: played, mixed and mastered. Takes a few seconds of one core.
Stereo Record(const Track& track);

} // namespace music
