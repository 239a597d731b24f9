#pragma once
#include "Game.h"
#include "rules/records/Ids.h"

#include <string>

/// What one robot is doing, as a state and numbers, so that each player can read it in their own language. It
/// is also sent to crewmates.
struct RobotStatus {
    enum class State : uint8_t {
        Docked,
        Unloading,
        Waiting,
        Leaving,  ///< drives off its plate
        Travel,   ///< drives to a lane
        Aligning, ///< turns into the lane
        Cleaning,
        Checking,  ///< checks whether the hex is clean
        Returning, ///< drives home
        Turning,   ///< turns round in front of its plate
        Entering,  ///< backs onto the plate
        Launching, ///< shoots a capsule; only the big sweeper does
    };
    /// What the robot does, as the dock's screen tells players. The big sweeper's dock has no screen.
    enum class Activity : uint8_t {
        Off,
        Scanning,
        Leaving,
        Moving,
        Cleaning,
        Checking,
        Returning,
        Docking,
        Unloading,
        DockFull,
        Waiting,
        AreaClean,
        Launching,
        NoCatcher,
        CatchersFull, ///< their belts are backed up
    };
    /// Why it drives home.
    enum class Reason : uint8_t { None, BinFull, AreaClean, HexesTaken, SwitchedOff };

    StructureId id; ///< of its dock
    State state = State::Docked;
    Activity waits = Activity::Waiting; ///< why it waits, in the state `Waiting`
    Reason reason = Reason::None;
    bool on = true, held = false; ///< `held`: stopped by somebody or something that moves
    int32_t hex = -1;             ///< the region that it works on; −1 for none
    /// `hexNumber` is the place of `hex` among those on the robot's map, from 1; 0 for none. `hexes` is how
    /// many hexes the dock's area has; 0 if the robot roams.
    uint8_t hexNumber = 0, hexes = 0;
    uint8_t hexProgress = 0; ///< percent
    /// The current row, which is 0 on the way to the first lane, and the number of rows in the hex.
    uint8_t row = 0, rows = 0;
    /// In percent: how much of the robot's map has been surveyed, and how much of the dusty ground on it is
    /// clean.
    uint8_t surveyed = 0, clean = 0;
    int16_t hexesDone = 0;
    float bin = 0, store = 0; ///< kilograms in the robot and in its dock

    template <class V> void Visit(V& v) {
        v(id, state, waits, reason, on, held, hex, hexNumber, hexes, hexProgress, row, rows, surveyed, clean,
          hexesDone, bin, store);
        v.Check(id && state <= State::Launching && waits <= Activity::CatchersFull &&
                    reason <= Reason::SwitchedOff && bin >= 0 && bin <= 1e6f && store >= 0 && store <= 1e6f,
                "Robot status");
    }

    /// Whether the robot rests in its dock. False while it shoots from there.
    bool Home() const { return state <= State::Waiting; }
    Activity Doing() const;
    /// A short text for players; empty in the state `Docked` if the robot is switched on.
    std::string Text() const;
};
