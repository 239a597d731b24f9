#pragma once

struct VaelAudioLibrary;

/// Registers the sounds of vehicles: motors, hoppers being emptied, and tricks.
void RegisterVehicleSounds();
/// Sets the library's fields for these sounds.
void AddVehicleSounds(VaelAudioLibrary& library);
