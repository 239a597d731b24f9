#pragma once
#include <memory>

namespace engine {
class Texture;
}

/// The fine relief of dust that nobody has touched: a tile of soft clods, grains and pits without anything
/// that the eye would find again in the next one. Red and green are the slopes along u and v, −1 to 1; blue
/// is how bright the dust is, alpha how open it lies to the light from all sides.
std::shared_ptr<engine::Texture> MakeRegolithTexture();
