#pragma once
#include <cstdint>

namespace engine {

enum class CastShadows : uint8_t { Off, On, Only }; ///< `Only`: the shadow without the thing

/// How something takes part in the picture, beside its materials: the same for renderers and one-frame draws.
struct DrawOptions {
    CastShadows castShadows = CastShadows::On;
    bool receiveShadows = true;
    /// Off for what must stay sharp in motion: tools in the hand, things on a table.
    bool motionVectors = true;
    /// Other things hide most of it: drawn after them, few of its pixels cost anything.
    bool mostlyHidden = false;
    /// A lamp lights it only when their masks share a bit.
    uint32_t lightMask = 1;
};

} // namespace engine
