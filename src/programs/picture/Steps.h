#pragma once
#include <functional>
#include <string_view>
#include <vector>

class Script;

/// What a script can do. The help shows steps as they stand here.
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

/// By topic, as the help shows them.
const std::vector<std::vector<Step>>& AllSteps();
