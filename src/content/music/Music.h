#pragma once
#include "content/music/band/Score.h"

struct VaelAudioLibrary;

/// Registers the radio's tracks, each as a clip that is recorded when the game is built.
void RegisterMusic();
/// Adds the tracks to the library without loading any: a track that the build hasn't recorded takes seconds
/// to make.
void AddMusic(VaelAudioLibrary& library);

namespace music {

const Track& Find(std::string_view name);

// The tracks, each written down in a file of its own
const Track& BeltLine();
const Track& BroomParade();
const Track& Dunes();
const Track& Earthlight();
const Track& ElbowGrease();
const Track& Kettle();
const Track& NightShift();
const Track& Payday();
const Track& Tide();

} // namespace music
