#pragma once
#include "content/music/band/Score.h"

struct VaelAudioLibrary;

/// Registers the radio's tracks, each as a clip that is recorded when the game is built.
void RegisterMusic();
/// Adds the tracks to the library without loading any: if the build left no recording, a track takes seconds.
void AddMusic(VaelAudioLibrary& library);

namespace music {

const Track& Find(std::string_view name);

// One track in each file, which is named after it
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
