#include "services/audio/VaelAudioLibrary.h"

float VaelAudioLibrary::Loudness(VaelSound sound) {
    return sound == VaelSound::UiHover ? 0.3f : sound == VaelSound::UiClick ? 0.5f : 1;
}

VaelAudioLibrary::Sound VaelAudioLibrary::Clip(VaelSound sound) const {
    switch (sound) {
    case VaelSound::Walking:
        return walking;
    case VaelSound::Jump:
        return jump;
    case VaelSound::Land:
        return land;
    case VaelSound::ToolSwap:
        return toolSwap;
    case VaelSound::Brushing:
        return brushing;
    case VaelSound::RegionCleaned:
        return regionCleaned;
    case VaelSound::Purchase:
        return purchase;
    case VaelSound::UiHover:
        return uiHover;
    case VaelSound::UiClick:
        return uiClick;
    case VaelSound::UiError:
        return uiError;
    case VaelSound::StructureOut:
        return structureOut;
    case VaelSound::Motor:
        return motor;
    case VaelSound::VehicleDump:
        return vehicleDump;
    case VaelSound::JetpackBurst:
        return jetpackBurst;
    case VaelSound::GravityBootsOn:
        return gravityBootsOn;
    case VaelSound::GravityBootsOff:
        return gravityBootsOff;
    }
    return nullptr;
}

const VaelAudioLibrary::MotorHums& VaelAudioLibrary::Motor(int vehicleRow) const {
    constexpr int RideOnSweeper = 1, MegaVacuumRover = 21;
    if (vehicleRow == RideOnSweeper) return rideOnMotor;
    if (vehicleRow == MegaVacuumRover) return megaRoverMotor;
    return lunarSweeperMotor;
}
