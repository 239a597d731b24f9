#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <memory>

namespace engine {
class Material;
class RenderTexture;
class Texture;
} // namespace engine
class VaelTerrain;

/// Pictures of the whole moon for the ground's shader, laid out as `VaelSurfaceUV::Atlas` says. They show
/// craters and mountains that are too small or too far for the meshes, and where the sun shines past the
/// mountains. Owned by the ground.
class MoonPictures {
public:
    /// Computes the pictures on all cores; may be called from any thread. `tile` is the number of texels
    /// along a cube face: with 1,024 they are about 2 to 4 m wide.
    MoonPictures(const VaelTerrain& terrain, int tile);

    /// Gives the ground's material the picture `look`. `FollowSun` adds the sunlight.
    void Show(Material& ground) const;
    /// Moves the long shadows with the sun. To be called each frame, on the main thread.
    void FollowSun(Vec3 towardsSun, Material& ground);

private:
    void DrawSunlight(int first, int count);
    void ShowSunlight(Material& ground);

    float radius, highest = 0; ///< metres; `highest` is the highest ground above `radius`
    /// Red and green are the ground's slopes along the cube face's two axes, as signed square roots. Blue is
    /// its brightness, one half for ordinary ground.
    std::shared_ptr<Texture> look;
    std::shared_ptr<Texture> heights; ///< half as wide and high as `look`; metres above `radius`
    /// Where the sun shines: red is the latest state, green the one before, from which the ground's shader
    /// fades to it. `spare` is the next such picture, while it is drawn.
    std::shared_ptr<RenderTexture> sunlight, spare;
    Vec3 drawnSun{0}; ///< where the sun was for the last picture that was begun
    int strip = 0;    ///< the next strip of that picture to draw
    double drawnAt = 0, glideSeconds = 0;
};
