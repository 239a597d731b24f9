#pragma once
#include "rules/records/Ids.h"

#include <string_view>

class Prompts;

/// Offers the player to pour the dust of their tool's container into a machine with one press, or shows why
/// they can't. Tells them what came of it, in words and sound.
void OfferLoading(Prompts& prompts, std::string_view title, StructureId machine);
