#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/scene/SceneObject.h"

#include <string>

/// The lamp on an astronaut's helmet. Better lamps are bought; the first ones flicker. On the object of the player or of a
/// crewmate, beside his `VaelPlayerVisual`.
class VaelHelmetLamp final : public Component {
    COMPONENT(VaelHelmetLamp);

public:
    static constexpr int MaxLevel = 4;
    /// "LED lamp: 21 m beam, steady", in the player's language.
    static std::string Describe(int level);

    bool on = true;
    int level = 0;
    int testLevel = -1; ///< for developers: in place of the one he bought; −1: none
    float pitch = 12;   ///< degrees by which the beam points below the horizon

    /// A crewmate's lamp, as his message tells.
    void Receive(bool on, int level, float pitch);
};
