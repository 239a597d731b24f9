#pragma once
#include "Game.h"

#include <memory>
#include <string_view>

namespace engine {
class Texture;
}

/// The fine structure of surfaces, as a tile that repeats without a seam. Each texel holds the slope of the surface in
/// two directions, its tone, and how early it wears off.
enum class Grain { Paint, Plastic, Metal, Rubber, Cloth, Stone, Hair };

std::shared_ptr<Texture> MakeGrain(Grain kind);
