#pragma once
#include "rules/tools/VaelToolDefinition.h"

#include <span>

/// The seven tools that a player can own, as they fit the models made for them. What they cost and how much
/// their containers hold stands in the shop's catalogue.
std::span<const VaelToolDefinition> GameTools();
