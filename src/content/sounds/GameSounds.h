#pragma once
#include "content/kit/Bakery.h"

/// Registers the game's sounds: all of them together as "Vael/Audio/DefaultAudio", and each clip under
/// "Vael/Audio/" plus its name.
void RegisterSounds();

/// Registers one clip, baked as a .wav file. `sources` are explained at `Bakery::Register`.
void RegisterClip(const std::string& path, const std::string& sources, Bakery::Maker make);
