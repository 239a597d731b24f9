#pragma once
#include <cstdint>

namespace engine {

enum class CastShadows : uint8_t { Off, On, Only }; ///< `Only`: the shadow without the thing

/// The sides of a thing as its own axes see them, as bits.
namespace side {
inline constexpr uint8_t Right = 1, Left = 2, Above = 4, Below = 8, Front = 16, Back = 32, All = 63;
}

/// How something takes part in the picture besides its materials: the same for renderers and one-frame draws.
struct DrawOptions {
    CastShadows castShadows = CastShadows::On;
    bool receiveShadows = true;
    /// Other things hide most of it: drawn after them, few of its pixels cost anything.
    bool mostlyHidden = false;
    /// Ground that looks different in each frame: no map keeps it.
    bool changes = false;
    /// A lamp lights it only when their masks share a bit.
    uint32_t lightMask = 1;
    /// Its sides that face a room, where light comes from everywhere and costs next to nothing: one side of a
    /// wall, all sides of what stands in the room.
    uint8_t roomSides = 0;
};

} // namespace engine
