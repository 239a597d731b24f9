#pragma once
#include "Game.h"
#include "engine/graphics/Environment.h"

/// The parts of the moon's sky in their order, for "Vael/Sky": stars in patches, so that few of them are
/// drawn at a time, then the galaxy's haze, the sun and the Earth.
struct SkyParts {
    static std::vector<SkyPart> Make();

    /// Turns what is fixed among the stars. The haze is too faint for eyes that see sunlit ground.
    static void Turn(std::vector<SkyPart>& parts, Quat stars, bool night, bool earth);

private:
    enum Kind { Stars, Galaxy, Sun, Earth }; // as the shader counts them
};
