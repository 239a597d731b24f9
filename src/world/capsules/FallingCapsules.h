#pragma once
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"
#include "rules/records/Ids.h"

#include <deque>
#include <set>

class VaelWorld;
struct BuiltPiece;

/// Brings capsules down when what they lay on is gone. Part of `WorldCapsules`. Only the host's game puts
/// them down; guests hear of it from the host.
class FallingCapsules {
public:
    explicit FallingCapsules(VaelWorld& world) : world(world) {}

    /// Lets a capsule fall onto whatever is below it, unless it lies on a belt now.
    void LetFall(CapsuleId id) { loose.insert(id); }
    /// The same for all capsules within `metres` of a point for whose places `lay` returns true.
    void LetFall(Vec3 point, float metres, FunctionRef<bool(Vec3)> lay);
    /// Brings down the stack that stood on a capsule which was taken from `place`, and soon also what guests
    /// have set onto it before they heard of that. On slopes, stacks lean to the side: `up` is where the top
    /// of the missing capsule pointed.
    void LowerStack(Vec3 place, Vec3 up);
    /// Puts a capsule at a place, or on top of those that lie there already.
    void PutOnTop(CapsuleId id, Vec3 place, Vec3 up);
    /// Returns a place as it is or, if a capsule there would be inside a machine, one beside that. One inside
    /// a foundation, or under the floor of a garage's hall, is replaced by one on top of it.
    Vec3 OutOfMachines(Vec3 place) const;
    /// The structure that a capsule at a place would be inside: a machine, if there are several. Null if
    /// there is none.
    const BuiltPiece* InWay(Vec3 place) const;

    void Step();

private:
    /// The place of a capsule that was taken, or the one above those that have come down since.
    struct Gap {
        Vec3 place, up;
        double nextLook; ///< unscaled time
    };

    void Lower(CapsuleId id);
    Vec3 Beside(const BuiltPiece& machine, Vec3 place) const;
    bool Fill(Gap& gap);

    VaelWorld& world;
    std::set<CapsuleId> loose; ///< those that fall in the next step
    std::deque<Gap> gaps;      ///< from which capsules were taken just now
};
