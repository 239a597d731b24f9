#pragma once
#include "content/kit/Bakery.h"

/// Registers the game's sounds: all of them as "Vael/Audio/DefaultAudio", and each clip under "Vael/Audio/"
/// and its name.
void RegisterSounds();

/// One clip, as a .wav file that is baked; for `sources` see `Bakery`.
void RegisterClip(const std::string& path, const std::string& sources, Bakery::Maker make);
