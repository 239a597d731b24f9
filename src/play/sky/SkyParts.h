#pragma once
#include "Game.h"
#include "engine/graphics/Environment.h"

/// The parts of the moon's sky for "Vael/Sky", in the order in which they are drawn: the galaxy's haze, the
/// stars in patches, of which only some are in view at a time, the sun and the Earth.
struct SkyParts {
    static std::vector<SkyPart> Make();

    /// Turns the stars and the galaxy, and shows or hides the Earth. Shows the galaxy's haze only at `night`,
    /// since it is too faint for eyes that see sunlit ground.
    static void Turn(std::vector<SkyPart>& parts, Quat stars, bool night, bool earth);

private:
    enum Kind { Stars, Galaxy, Sun, Earth }; // numbers that the shader uses, too
};
