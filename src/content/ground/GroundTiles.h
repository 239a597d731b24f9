#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {
class Texture;
}

/// The ground's fine shape, painted ahead of time: three tiles of different sizes, each as dust and as the
/// rock below. All repeat, and nothing in them is striking enough for the eye to find it again. Red and green
/// are the slopes along u and v, blue is the tone, and alpha is how high the *rock* is there, as the share of
/// the tile that is lower: high places lose their dust first.
namespace ground_tiles {

constexpr int Scales = 3, Size = 1024;             ///< texels along an edge
constexpr float Widths[Scales] = {126, 18, 2.07f}; ///< metres of a tile, as in `include/tiles.glsl`
constexpr float SteepestSlope = 2;                 ///< the steepest that a texel can hold

/// One tile: all of its dust, then all of its rock.
std::vector<uint8_t> Paint(int scale);

/// The texture's layers: dust at all scales, then rock at all scales.
std::shared_ptr<engine::Texture> Load();

void Register();

} // namespace ground_tiles
