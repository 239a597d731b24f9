#pragma once

struct VaelAudioLibrary;

/// Motors, the clank of emptied hoppers, and what accompanies tricks.
void RegisterVehicleSounds();
void AddVehicleSounds(VaelAudioLibrary& library);
