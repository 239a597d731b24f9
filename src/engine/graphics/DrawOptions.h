#pragma once
#include <cstdint>

namespace engine {

enum class CastShadows : uint8_t { Off, On, Only }; ///< `Only`: casts a shadow, but isn't visible itself

/// Bits for the sides of a thing, along its own axes.
namespace side {
inline constexpr uint8_t Right = 1, Left = 2, Above = 4, Below = 8, Front = 16, Back = 32, All = 63;
}

/// How something is drawn, apart from its materials. Renderers have these options, and so do draws for one
/// frame.
struct DrawOptions {
    CastShadows castShadows = CastShadows::On;
    bool receiveShadows = true;
    /// Other things hide most of it. It is drawn after them, so that its hidden pixels cost little.
    bool mostlyHidden = false;
    /// For ground that is drawn without its map (`GroundMap`), such as ground that looks different in each
    /// frame.
    bool changes = false;
    /// A light shines on it only if their masks share a bit.
    uint32_t lightMask = 1;
    /// Its sides that face a room full of lamps: one side of a wall, or all sides of a thing in the room.
    /// They are lit as if by these lamps, which costs next to nothing.
    uint8_t roomSides = 0;
};

} // namespace engine
