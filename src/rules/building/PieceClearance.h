#pragma once
#include "rules/building/BuiltBase.h"
#include "services/text/Answer.h"

/// Whether a planned piece has room among those that are built. If not, the answer names what is in its way.
Answer ClearOfBase(const BuiltBase& base, const StructurePlan& plan);
