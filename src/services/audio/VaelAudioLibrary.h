#pragma once
#include "Game.h"

#include "engine/audio/AudioClip.h"
#include "services/audio/VaelMusic.h"
#include "services/audio/VaelSound.h"
#include <memory>
#include <vector>

/// All sounds of the game, one record of the content. Any clip may be missing, any list empty: it is silent.
struct VaelAudioLibrary {
    using Sound = std::shared_ptr<AudioClip>;
    /// A vehicle's motor, standing and driving.
    struct MotorHums {
        Sound idle, drive;
    };

    static constexpr const char* ResourcePath = "Vael/Audio/DefaultAudio";

    static constexpr int WalkingSteps = 8; ///< in `walking`, each at the start of an equal share of it
    Sound suit;                            ///< what the player hears of it while they stand still; repeats
    Sound walking, jump, land, toolSwap, brushing, regionCleaned, purchase, uiHover, uiClick, uiError,
        structureOut, motor, vehicleDump;
    std::vector<VaelMusic> music;       ///< calm: the menu's, and the radio's Chill tracks
    std::vector<VaelMusic> upbeatMusic; ///< the radio's Upbeat tracks
    std::vector<Sound> sweeps;          ///< short strokes of a brush
    MotorHums rideOnMotor, lunarSweeperMotor, megaRoverMotor;
    Sound runOverSquish, runOverBoing, trickDing, trickLanded, trickWipeout, chessPlace, chessCapture,
        chessCheck, hockeyHit, hockeyWall, hockeyGoal, jetpackBurst, gravityBootsOn, gravityBootsOff;
    Sound robotHum;              ///< repeats while a robot drives
    Sound robotDock, launchShot; ///< a robot locks into its dock; the big sweeper fires a capsule
    Sound paper, pen, stamp;     ///< a sheet is turned, a line is written, a form is stamped

    /// None for a missing clip, and for a value that is no sound.
    Sound Clip(VaelSound sound) const;
    /// How loud it plays: pointers and clicks are heard often.
    static float Loudness(VaelSound sound);
    /// The motor of a vehicle by its row in the equipment catalogue.
    const MotorHums& Motor(int vehicleRow) const;
};
