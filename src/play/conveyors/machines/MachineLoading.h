#pragma once
#include "rules/records/Ids.h"

#include <string_view>

class Prompts;

/// Shows a prompt with which the player pours the dust of their tool's container into a machine, or says why
/// that can't be done. Afterwards shows the result, and plays a sound.
void OfferLoading(Prompts& prompts, std::string_view title, StructureId machine);
