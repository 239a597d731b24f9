#pragma once
#include "Game.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/MeshCollider.h"

/// A board to draw on.
class VaelWhiteboard final : public Component {
    COMPONENT(VaelWhiteboard);

public:
    Ref<Renderer> surface;
    Ref<MeshCollider> surfaceCollider; ///< its texture coordinates are places on the board, 0 to 1
    Vec3 centre{0}, normal{1, 0, 0};   ///< in its own space
    Vec2 size{7.45f, 2.85f};           ///< metres
};
