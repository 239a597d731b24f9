#pragma once
#include <functional>
#include <string_view>
#include <vector>

class Script;

/// Something that a script can do. The help shows steps exactly as they are written here.
struct Step {
    std::string_view usage; ///< its name, and what follows it
    std::string_view help;
    std::function<void(Script&)> run;
};

std::vector<Step> ViewSteps();
std::vector<Step> PlayerSteps();
std::vector<Step> WorldSteps();
std::vector<Step> CrewSteps();
std::vector<Step> DeviceSteps();

/// All steps, grouped by topic as in the help.
const std::vector<std::vector<Step>>& AllSteps();
