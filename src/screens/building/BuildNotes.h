#pragma once
#include <string>

class VaelWorld;

/// What a machine or building does for the crew, for the build menu. Empty for pieces that explain
/// themselves.
std::string BuildNote(int kind, const VaelWorld& world);
