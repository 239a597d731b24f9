#pragma once
#include "play/building/belts/BeltMarks.h"
#include "world/conveyors/Snapping.h"

#include <optional>
#include <string>
#include <vector>

class VaelWalker;

/// Joins the machine in the player's hand to the belts that lie where they aim, and shows where it can. Owned
/// by the building tool.
class BeltSnap {
public:
    explicit BeltSnap(VaelWalker& walker) : walker(walker) {}

    /// Looks for a way to join there. Without one, `Machine`, `Check` and `Build` mustn't be called.
    bool Find(int kind, Vec3 aim);
    void Turn(int step) { choice += step; } ///< to the next way
    void Release();                         ///< the player places it without belts

    bool Joins() const { return bool(snap); }
    const StructurePlan& Machine() const { return snap->machine; }
    /// Whether a belt may lie within the machine.
    bool Touches(BeltId belt) const;
    Answer Check();                           ///< whether the belt can be built as the machine needs it
    Answer Build(PlayerId player, Vec3 here); ///< the machine, and what becomes of the belt
    /// Marks belts' free ends, and the belt as it would be. Call it in every frame in which the player holds
    /// a machine.
    void Show(int kind, bool fits);
    std::string More() const; ///< which key gives other ways; for the hint's end

private:
    void Hide(BeltId belt);

    VaelWalker& walker;
    std::optional<Snapping::Snap> snap;
    int choice = 0;
    Answer checked = Answer::Yes();
    std::optional<BeltMarks> marks;
    std::vector<WorldBelts::Port> ports;
    double nextLook = 0, nextCheck = 0; ///< unscaled times
    BeltId hidden;                      ///< shown as it would be
};
