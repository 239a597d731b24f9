#pragma once
#include "Game.h"
#include "rules/building/BuiltBase.h"
#include "services/text/Answer.h"

#include <vector>

class VaelWorld;

/// Checks whether any dust is left where a piece would lie on the ground. There may be tens of thousands of
/// points to look at, so it can be done a little in every frame.
class DustCheck {
public:
    DustCheck(const VaelWorld& world, StructurePlan plan);

    /// Checks for about this long; true when it is done.
    bool Advance(double milliseconds);
    bool Done() const { return done; }
    /// Yes if no dust is in the way, or else why the piece can't be built. A plain no until the check is
    /// done.
    const Answer& Result() const { return result; }
    /// Whether the check is about the same piece in the same place.
    bool IsFor(const StructurePlan& other) const;
    /// Whether this check ended with a yes for the same piece in the same place, within about the last
    /// second.
    bool Vouches(const StructurePlan& other) const;

private:
    /// A rectangle of the footprint, in the piece's own frame.
    struct Part {
        Vec2 low, high;
    };
    enum class Dust { None, Some, Unknown, LookCloser };
    Dust Look(const Part& part) const;
    Dust At(Vec2 place) const;
    bool IsClear(const Part& part) const;
    Vec3 Direction(Vec2 place) const;
    void Halve(const Part& part);
    void End(Answer answer);

    const VaelWorld& world;
    StructurePlan plan;
    const VaelFoundationModule* module; ///< the piece's geometry; null for machines
    std::vector<Part> waiting;
    Answer result = Answer::No();
    double endedAt = 0; ///< unscaled time
    bool done = false;
};
