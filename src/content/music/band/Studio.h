#pragma once
#include "content/music/band/Waves.h"

namespace music {

/// Plays, mixes and masters a track. Takes one core a few seconds.
Stereo Record(const Track& track);

} // namespace music
