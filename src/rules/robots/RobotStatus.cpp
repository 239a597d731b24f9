#include "rules/robots/RobotStatus.h"
#include "services/text/VaelLoc.h"

namespace {

std::string_view ReasonText(RobotStatus::Reason reason) {
    switch (reason) {
    case RobotStatus::Reason::BinFull:
        return VaelLoc::T("bin full");
    case RobotStatus::Reason::AreaClean:
        return VaelLoc::T("area clean");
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
        return VaelLoc::F("Area clean ({0} hexes)", status.hexes);
    default:
        return std::string(VaelLoc::T("Waiting: other robots are on the dusty hexes"));
    }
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
    switch (state) {
    case State::Docked:
        return std::string(on ? std::string_view() : VaelLoc::T("Switched off"));
    case State::Unloading:
        return std::string(VaelLoc::T("Unloading"));
    case State::Waiting:
        return WaitingText(*this);
    case State::Leaving:
        return std::string(held ? VaelLoc::T("Waiting to leave the dock") : VaelLoc::T("Leaving the dock"));
    case State::Travel: // between two lanes it goes on cleaning
        return row == 0 ? VaelLoc::F("Heading to hex {0} of {1}", hexNumber, hexes) : cleaning();
    case State::Aligning:
    case State::Cleaning:
        return cleaning();
    case State::Checking:
        return VaelLoc::F("Checking hex {0} of {1}", hexNumber, hexes);
    case State::Returning:
        return VaelLoc::F("Returning to the dock ({0})", ReasonText(reason));
    case State::Turning:
    case State::Entering:
        return std::string(VaelLoc::T("Docking"));
    case State::Launching:
        return std::string(VaelLoc::T("Firing a capsule at the capsule catcher"));
    }
    return {};
}
