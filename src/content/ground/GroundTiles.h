#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {
class Texture;
}

/// The ground's fine shape, painted ahead of time: three tiles of different size, each as dust and as the
/// rock below. All repeat, and nothing in them is so striking that the eye finds it again. Red and green are
/// the slopes along u and v, blue is the tone, and alpha is how high the *rock* lies there, as the share of
/// the tile that lies lower: the dust goes first from what is high.
namespace ground_tiles {

constexpr int Scales = 3, Size = 1024;             ///< texels along an edge
constexpr float Widths[Scales] = {126, 18, 2.07f}; ///< metres of a tile, as `include/tiles.glsl` has them
constexpr float SteepestSlope = 2;                 ///< that fits into a texel

/// One tile: all of its dust, then all of its rock.
std::vector<uint8_t> Paint(int scale);

/// Layers: dust of all scales, then rock of all scales.
std::shared_ptr<engine::Texture> Load();

void Register();

} // namespace ground_tiles
