#pragma once
#include "rules/building/BuiltBase.h"
#include "services/text/Answer.h"

/// Whether a planned piece would stand in one that is there already. Names what is in its way.
Answer ClearOfBase(const BuiltBase& base, const StructurePlan& plan);
