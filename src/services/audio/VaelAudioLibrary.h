#pragma once
#include "Game.h"

#include "engine/audio/AudioClip.h"
#include "services/audio/VaelMusic.h"
#include "services/audio/VaelSound.h"
#include <memory>
#include <vector>

/// The game's sounds, in one record that `content` fills. Any clip may be missing and any list empty: then
/// nothing is heard.
struct VaelAudioLibrary {
    using Sound = std::shared_ptr<AudioClip>;
    /// A vehicle's motor, standing and driving.
    struct MotorHums {
        Sound idle, drive;
    };

    static constexpr const char* ResourcePath = "Vael/Audio/DefaultAudio";

    static constexpr int WalkingSteps = 8; ///< number of steps in `walking`, evenly spaced
    Sound suit;                            ///< the player's suit; repeats
    Sound walking, jump, land, toolSwap, brushing, regionCleaned, purchase, uiHover, uiClick, uiError,
        structureOut, motor, vehicleDump;
    std::vector<VaelMusic> music;       ///< calm: the menu's, and the radio's Chill tracks
    std::vector<VaelMusic> upbeatMusic; ///< the radio's Upbeat tracks
    std::vector<Sound> sweeps;          ///< short strokes of a brush
    MotorHums rideOnMotor, lunarSweeperMotor, megaRoverMotor;
    Sound runOverSquish, runOverBoing, trickDing, trickLanded, trickWipeout, chessPlace, chessCapture,
        chessCheck, hockeyHit, hockeyWall, hockeyGoal, jetpackBurst, gravityBootsOn, gravityBootsOff;
    Sound robotHum;              ///< repeats while a robot drives or brushes
    Sound robotDock, launchShot; ///< a robot locks into its dock; the big sweeper fires a capsule
    Sound paper, pen, stamp;     ///< a sheet is turned, a line is written, a form is stamped

    /// Null if the clip is missing or the value isn't a sound.
    Sound Clip(VaelSound sound) const;
    /// How loud a sound plays. Those of pointing and clicking are quieter, because they are heard often.
    static float Loudness(VaelSound sound);
    /// The sounds of a vehicle's motor. The vehicle is given by its row in the table of vehicles.
    const MotorHums& Motor(int vehicleRow) const;
};
