#pragma once
#include "play/building/VaelEdgeRailing.h"
#include "rules/building/BuiltBase.h"

/// How the two ends of a railing join those that meet it. A railing that isn't built yet has the id 0.
struct RailJoints {
    RailJoints(const BuiltBase& base, const BuiltPiece& railing);
    VaelEdgeRailing::Joint start, end;
};
