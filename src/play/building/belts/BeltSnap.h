#pragma once
#include "rules/building/BuiltBase.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"

#include <string>

class VaelWalker;

/// Joins the machine in the player's hand to the belts that lie where he aims, and shows where it can. Owned
/// by the building tool.
class BeltSnap {
public:
    explicit BeltSnap(VaelWalker& walker) : walker(walker) {}

    /// Looks for a way to join there; the others are empty while there is none.
    bool Find(int kind, Vec3 aim);
    void Turn(int step); ///< to the next way
    void Release();      ///< he places it without belts

    bool Joins() const { return joins; }
    const StructurePlan& Machine() const { return machine; }
    Answer Check() const;                     ///< whether the belt can be as the machine wants it
    Answer Build(PlayerId player, Vec3 here); ///< the machine, and what becomes of the belt
    /// Marks belts' free ends, and the belt as it would be. For every frame in which he holds a machine.
    void Show(int kind, bool fits);
    std::string More() const; ///< which key gives other ways; for the hint's end

private:
    VaelWalker& walker;
    StructurePlan machine;
    bool joins = false;
};
