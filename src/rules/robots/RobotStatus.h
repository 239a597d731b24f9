#pragma once
#include "Game.h"
#include "rules/records/Ids.h"

#include <string>

/// What one robot is doing, as state and numbers: each player reads it in their language. Crewmates are told
/// of it, too.
struct RobotStatus {
    enum class State : uint8_t {
        Docked,
        Unloading,
        Waiting,
        Leaving,  ///< drives off its plate
        Travel,   ///< on its way to a lane
        Aligning, ///< turns into the lane
        Cleaning,
        Checking,  ///< looks whether the hex is clean
        Returning, ///< on its way home
        Turning,   ///< before its plate
        Entering,  ///< backs onto it
        Launching, ///< shoots a capsule; only the big sweeper does
    };
    /// What a player reads of the robot's work.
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
    Activity waits = Activity::Waiting; ///< for what, while it does
    Reason reason = Reason::None;
    bool on = true, held = false;     ///< somebody stands in its way
    int32_t hex = -1;                 ///< that it works on
    uint8_t hexNumber = 0, hexes = 0; ///< which of the dock's area that is, from 1, and how many there are;
                                      ///< none for one that roams
    uint8_t hexProgress = 0;          ///< percent
    uint8_t row = 0, rows = 0;        ///< its lane's, 0 on its way to the first; how many the hex has
    uint8_t surveyed = 0, clean = 0;  ///< percent of the area
    int16_t hexesDone = 0;
    float bin = 0, store = 0; ///< kilograms in the robot and in its dock

    template <class V> void Visit(V& v) {
        v(id, state, waits, reason, on, held, hex, hexNumber, hexes, hexProgress, row, rows, surveyed, clean,
          hexesDone, bin, store);
        v.Check(id && state <= State::Launching && waits <= Activity::CatchersFull &&
                    reason <= Reason::SwitchedOff && bin >= 0 && bin <= 1e6f && store >= 0 && store <= 1e6f,
                "Robot status");
    }

    /// Whether the robot stands in its dock.
    bool Home() const { return state <= State::Waiting; }
    Activity Doing() const;
    /// One sentence for players. What stands in brackets is a remark on it.
    std::string Text() const;
};
