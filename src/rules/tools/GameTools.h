#pragma once
#include "rules/tools/VaelToolDefinition.h"

#include <span>

/// The seven tools that a player can own, with grips that fit their models. Their prices and the sizes of
/// their containers are in the shop's catalogue.
std::span<const VaelToolDefinition> GameTools();
