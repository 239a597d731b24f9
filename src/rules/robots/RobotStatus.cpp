#include "rules/robots/RobotStatus.h"
#include "services/text/VaelLoc.h"

namespace {

std::string_view ReasonText(const RobotStatus& status) {
    switch (status.reason) {
    case RobotStatus::Reason::BinFull:
        return VaelLoc::T("bin full");
    case RobotStatus::Reason::AreaClean:
        return status.hexes ? VaelLoc::T("area clean") : VaelLoc::T("no dusty hex found nearby");
    case RobotStatus::Reason::HexesTaken:
        return VaelLoc::T("other robots are on the dusty hexes");
    case RobotStatus::Reason::SwitchedOff:
        return VaelLoc::T("switched off");
    default:
        return {};
    }
}

std::string WaitingText(const RobotStatus& status) {
    switch (status.waits) {
    case RobotStatus::Activity::Off:
        return std::string(VaelLoc::T("Switched off"));
    case RobotStatus::Activity::Scanning:
        return VaelLoc::F("Surveying the area {0}%", status.surveyed);
    case RobotStatus::Activity::DockFull:
        return std::string(VaelLoc::T("Waiting: the dock is full"));
    case RobotStatus::Activity::AreaClean:
        if (status.hexes == 0) return std::string(VaelLoc::T("No dusty hex found nearby"));
        return VaelLoc::F("Area clean ({0} hexes)", status.hexes);
    case RobotStatus::Activity::NoCatcher:
        return VaelLoc::F("Bin full - {0}", VaelLoc::T("no capsule catcher built"));
    case RobotStatus::Activity::CatchersFull:
        return VaelLoc::F("Bin full - {0}", VaelLoc::T("the capsule catcher is full: its belt is backed up"));
    default:
        return std::string(VaelLoc::T("Waiting: other robots are on the dusty hexes"));
    }
}

/// A roaming robot has no fixed area, so the text numbers the hexes in the order in which it cleans them.
std::string RoamingText(const RobotStatus& status) {
    int hex = status.hexesDone + 1;
    if (status.state == RobotStatus::State::Checking) return VaelLoc::F("Checking hex {0}", hex);
    if (status.row == 0) return VaelLoc::F("Heading to hex {0}", hex);
    return VaelLoc::F("Cleaning hex {0} (row {1} of {2})", hex, status.row, status.rows);
}

} // namespace

RobotStatus::Activity RobotStatus::Doing() const {
    switch (state) {
    case State::Docked:
        return on ? Activity::Waiting : Activity::Off;
    case State::Unloading:
        return Activity::Unloading;
    case State::Waiting:
        return waits;
    case State::Leaving:
        return Activity::Leaving;
    case State::Travel:
        return Activity::Moving;
    case State::Aligning:
    case State::Cleaning:
        return Activity::Cleaning;
    case State::Checking:
        return Activity::Checking;
    case State::Returning:
        return Activity::Returning;
    case State::Turning:
    case State::Entering:
        return Activity::Docking;
    case State::Launching:
        return Activity::Launching;
    }
    return Activity::Waiting;
}

std::string RobotStatus::Text() const {
    auto cleaning = [&] {
        return VaelLoc::F("Cleaning hex {0} of {1} (row {2} of {3})", hexNumber, hexes, row, rows);
    };
    if (hexes == 0 && state >= State::Travel && state <= State::Checking) return RoamingText(*this);
    switch (state) {
    case State::Docked:
        return std::string(on ? std::string_view() : VaelLoc::T("Switched off"));
    case State::Unloading:
        return std::string(VaelLoc::T("Unloading"));
    case State::Waiting:
        return WaitingText(*this);
    case State::Leaving:
        return std::string(held ? VaelLoc::T("Waiting to leave the dock") : VaelLoc::T("Leaving the dock"));
    case State::Travel: // between two lanes, it still counts as cleaning
        return row == 0 ? VaelLoc::F("Heading to hex {0} of {1}", hexNumber, hexes) : cleaning();
    case State::Aligning:
    case State::Cleaning:
        return cleaning();
    case State::Checking:
        return VaelLoc::F("Checking hex {0} of {1}", hexNumber, hexes);
    case State::Returning:
        return VaelLoc::F("Returning to the dock ({0})", ReasonText(*this));
    case State::Turning:
    case State::Entering:
        return std::string(VaelLoc::T("Docking"));
    case State::Launching:
        return std::string(VaelLoc::T("Firing a capsule at the capsule catcher"));
    }
    return {};
}
