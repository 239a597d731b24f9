#pragma once
#include "content/music/band/Waves.h"

namespace music {

/// Returns the sound of all notes that one musician plays. `player` is their instrument: "keys", "pad",
/// "wind", "bass", "kalimba", "nylon", "flute", "whistle" or "clav". A number behind it, as in "flute2",
/// stands for another musician with the same instrument. Throws std::invalid_argument for other instruments.
Stereo Play(const std::string& player, const std::vector<Note>& notes, int length);

/// Adds all strokes on one of the drummer's instruments to `to`. docs/music.md lists the letters for `thing`.
void Drum(char thing, const std::vector<Beat>& beats, Stereo& to);

} // namespace music
