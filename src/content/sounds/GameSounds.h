#pragma once

/// Registers the game's sounds: all of them as "Vael/Audio/DefaultAudio", and each clip under "Vael/Audio/"
/// and its name.
void RegisterSounds();
