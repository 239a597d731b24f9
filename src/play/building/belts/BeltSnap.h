#pragma once
#include "play/building/belts/BeltMarks.h"
#include "world/conveyors/Snapping.h"

#include <optional>
#include <string>
#include <vector>

class VaelWalker;

/// Joins the machine that the player is placing to a belt at which they aim, and marks where it can join.
/// Owned by `PlacingTool`.
class BeltSnap {
public:
    explicit BeltSnap(VaelWalker& walker) : walker(walker) {}

    /// Looks for a belt that the machine can join at `aim`. If this returns false, `Machine`, `Check` and
    /// `Build` mustn't be called.
    bool Find(int kind, Vec3 aim);
    void Turn(int step) { choice += step; } ///< chooses the next or the previous way of joining
    void Release();                         ///< forgets the belt that the machine would join

    bool Joins() const { return bool(snap); }
    const StructurePlan& Machine() const { return snap->machine; }
    /// Whether the machine may touch this belt, because the two will be joined.
    bool Touches(BeltId belt) const;
    Answer Check();                           ///< whether the belt can be changed to fit the machine
    Answer Build(PlayerId player, Vec3 here); ///< builds the machine and changes the belt
    /// Marks the nearby belt ends that the machine could join, and previews the changed belt. Call it in
    /// every frame in which the player holds a machine that has belt ports.
    void Show(int kind, bool fits);
    /// The keys that choose another way of joining, as the end of a hint. Empty if there is only one way.
    std::string More() const;

private:
    void Hide(BeltId belt);

    VaelWalker& walker;
    std::optional<Snapping::Snap> snap;
    int choice = 0;
    Answer checked = Answer::Yes();
    std::optional<BeltMarks> marks;
    std::vector<WorldBelts::Port> ports;
    double nextLook = 0, nextCheck = 0; ///< by `Time::Unscaled`
    BeltId hidden;                      ///< the belt that the preview replaces
};
