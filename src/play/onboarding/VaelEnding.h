#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

class VaelWorld;

/// The film that plays when the last section is clean. On an object of its own in the game's scene.
class VaelEnding final : public Component {
    COMPONENT(VaelEnding);

public:
    /// It runs: the display hides, nobody travels, and no menu opens.
    static bool Playing() { return false; }
    /// How far the radio has fallen silent for it, from 0 to 1.
    static float Hush() { return 0; }
    /// Begins it now, whatever is still dusty. For developers, and for tests.
    static void Play(VaelWorld& world) {}
};
