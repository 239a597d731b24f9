#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {
class Texture;
}

/// Textures with the fine shape of the ground, baked ahead of time: three tiles of different widths, each as
/// dust and as the rock below. They repeat, so nothing in them may catch the eye. Red and green hold the
/// slopes along u and v, blue the tone. Alpha holds the height of the *rock*, in the dust layers too, as the
/// share of the tile that is lower: high places lose their dust first.
namespace ground_tiles {

constexpr int Scales = 3, Size = 1024;             ///< number of tiles; texels along the edge of each
constexpr float Widths[Scales] = {126, 18, 2.07f}; ///< metres along an edge, as in `include/tiles.glsl`
constexpr float SteepestSlope = 2; ///< metres up per metre across; texels can't hold steeper slopes

/// Returns the texels of one tile, four bytes each: the whole dust layer, then the whole rock layer.
std::vector<uint8_t> Paint(int scale);

/// Loads the texture. Its layers are the three dust tiles, then the three rock tiles.
std::shared_ptr<engine::Texture> Load();

/// Registers the tiles for baking.
void Register();

} // namespace ground_tiles
