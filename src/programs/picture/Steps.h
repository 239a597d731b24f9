#pragma once
#include <functional>
#include <string_view>
#include <vector>

class Script;

/// One kind of step in a script. The program's help prints `usage` and `help` as they are.
struct Step {
    std::string_view usage; ///< its name and parameters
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
