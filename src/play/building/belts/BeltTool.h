#pragma once
#include "Game.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <string>

class VaelWalker;

/// How the building tool lays belts: the player aims at a belt's one end and then at the other, sees the belt
/// that he would get, and builds it. Owned by the tool, which drives it while it is the mode.
class BeltTool {
public:
    explicit BeltTool(VaelWalker& walker) : walker(walker) {}

    bool Begin(); ///< false while there are no belts
    void End();   ///< takes down all that it shows
    /// Drops the end that he has chosen; false when there is none.
    bool Back();
    void ReadKeys();
    void Aim(); ///< finds out what his press would do, and shows it; for every frame

    /// What his press does, or why it can't.
    const std::string& Hint() const { return hint; }
    engine::Colour Colour() const { return colour; } ///< of the hint
    VaelWorkshopKit::Hints Keys() const;

private:
    VaelWalker& walker;
    std::string hint;
    engine::Colour colour;
};
