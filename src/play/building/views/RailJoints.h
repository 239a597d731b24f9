#pragma once
#include "play/building/VaelEdgeRailing.h"
#include "rules/building/BuiltBase.h"

/// How the two ends of a railing join the railings that meet them. `railing` has the id 0 if it isn't built
/// yet.
struct RailJoints {
    RailJoints(const BuiltBase& base, const BuiltPiece& railing);
    VaelEdgeRailing::Joint start, end;
};
