#pragma once
#include "content/music/band/Waves.h"

namespace music {

/// Plays all notes of one player: "keys", "pad", "wind", "bass", "kalimba", "nylon", "flute", "whistle",
/// "clav"; "flute2" is a second flute. Throws std::invalid_argument for another one.
Stereo Play(const std::string& player, const std::vector<Note>& notes, int length);

/// All strokes of one of the drummer's things, added to what is there.
void Drum(char thing, const std::vector<Beat>& beats, Stereo& to);

} // namespace music
