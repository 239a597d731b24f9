#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Vector.h"

#include <array>
#include <memory>
#include <span>
#include <string>

namespace engine {
class Texture;
}

/// The picture that prompts show for the touch button "Use": a bolt on a dark disc. `Paint` also makes those
/// of other touch buttons and gestures. Strokes are drawn in a square of size 1, x to the right and y up.
class VaelUseIcon {
public:
    using Stroke = std::array<Vec2, 2>;
    static constexpr std::array<Stroke, 6> Strokes{{{{{0.58f, 0.92f}, {0.23f, 0.46f}}},
                                                    {{{0.23f, 0.46f}, {0.48f, 0.46f}}},
                                                    {{{0.48f, 0.46f}, {0.39f, 0.08f}}},
                                                    {{{0.39f, 0.08f}, {0.81f, 0.62f}}},
                                                    {{{0.81f, 0.62f}, {0.56f, 0.62f}}},
                                                    {{{0.56f, 0.62f}, {0.58f, 0.92f}}}}};

    static std::shared_ptr<engine::Texture> Texture();
    static constexpr float Thin = 0.017f; ///< half the width of a line, as a share of the picture
    static std::shared_ptr<engine::Texture> Paint(std::string name, std::span<const Stroke> strokes,
                                                  const Colour& line, float halfWidth = Thin);
};
