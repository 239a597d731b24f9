#pragma once
#include <string>

class VaelWorld;

/// Text for the build menu: what a machine or building does for the crew. Empty for pieces that explain
/// themselves.
std::string BuildNote(int kind, const VaelWorld& world);
