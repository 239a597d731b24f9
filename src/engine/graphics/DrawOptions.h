#pragma once
#include <cstdint>

namespace engine {

enum class CastShadows : uint8_t { Off, On, Only }; ///< `Only`: the shadow without the thing

/// The sides of a thing as its own axes see them, as bits.
namespace side {
inline constexpr uint8_t Right = 1, Left = 2, Above = 4, Below = 8, Front = 16, Back = 32, All = 63;
}

/// How something takes part in the picture, beside its materials: the same for renderers and one-frame draws.
struct DrawOptions {
    CastShadows castShadows = CastShadows::On;
    bool receiveShadows = true;
    /// Other things hide most of it: drawn after them, few of its pixels cost anything.
    bool mostlyHidden = false;
    /// Ground that looks different in each frame: no map keeps it.
    bool changes = false;
    /// A lamp lights it only when their masks share a bit.
    uint32_t lightMask = 1;
    /// Those of its sides that face a room with light from everywhere, which costs next to nothing: walls
    /// have a room on one side, what stands in it on all.
    uint8_t roomSides = 0;
};

} // namespace engine
