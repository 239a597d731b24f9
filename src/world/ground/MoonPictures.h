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
    /// Works the pictures out with all cores, from any thread. `tile` is the number of texels along a cube
    /// face: with 1,024 they are 2 to 4 m wide.
    MoonPictures(const VaelTerrain& terrain, int tile);

    /// Gives the ground's material its pictures.
    void Show(Material& ground) const;
    /// Moves the long shadows with the sun. Each frame; main thread.
    void FollowSun(Vec3 towardsSun, Material& ground);

private:
    void DrawSunlight(int first, int count);
    void ShowSunlight(Material& ground);

    float radius, highest = 0; ///< metres; the second one above the first
    /// The ground's slopes along the face's two axes, as signed roots, and how bright it is, half for
    /// ordinary ground.
    std::shared_ptr<Texture> look;
    std::shared_ptr<Texture> heights; ///< of half the size: metres above the radius
    std::shared_ptr<RenderTexture> sunlight,
        spare;        ///< where the sun shines, now and one step ago, and the next such picture
    Vec3 drawnSun{0}; ///< of the last picture that was begun
    int strip = 0;    ///< of it that comes next
    double drawnAt = 0, glideSeconds = 0;
};
