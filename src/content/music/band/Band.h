#pragma once
#include "content/music/band/Waves.h"

namespace music {

/// Plays all notes of one player: "keys", "pad", "wind", "bass", "kalimba", "nylon", "flute", "whistle",
/// "clav"; "flute2" is a second flute. Throws std::invalid_argument for any other name.
Stereo Play(const std::string& player, const std::vector<Note>& notes, int length);

/// Adds all strokes on one of the drummer's instruments to what is already there.
void Drum(char thing, const std::vector<Beat>& beats, Stereo& to);

} // namespace music
