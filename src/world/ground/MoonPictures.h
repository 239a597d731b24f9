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

/// Pictures of the whole moon for the ground's shader, laid out as `VaelSurfaceUV::Atlas` says. They show craters and
/// mountains that are too small or too far for the meshes, and where the sun shines past the mountains. Owned by the
/// ground.
class MoonPictures {
public:
    /// Works the pictures out with all cores, from any thread.
    explicit MoonPictures(const VaelTerrain& terrain);

    /// Gives the ground's material its pictures.
    void Show(Material& ground) const;
    /// Draws the long shadows anew once the sun has moved. Main thread.
    void FollowSun(Vec3 towardsSun, Material& ground);

private:
    float radius;
    std::shared_ptr<Texture> slopes;  ///< metres up for each metre along the face's two axes
    std::shared_ptr<Texture> shades;  ///< how bright the ground is, half for ordinary ground
    std::shared_ptr<Texture> heights; ///< metres above the radius, of half the size
    std::shared_ptr<RenderTexture> sunlight;
    Vec3 shownSun{0};
};
