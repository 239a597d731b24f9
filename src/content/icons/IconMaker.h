#pragma once
#include "Game.h"

#include "engine/graphics/Picture.h"
#include "engine/maths/Rotation.h"
#include <span>
#include <string_view>

struct BakedModel;

struct IconView {
    Vec3 eye;         ///< degrees: how far it looks down, from which side, and how far it tilts its head
    float handle = 1; ///< draws the part "Broom_Handle" shorter, so that the head is seen
};

/// A small picture of a model on a clear ground, as large as it fits, for menus and belts. Drawn by following
/// rays, so it needs no window and is the same on every machine. Parts named in `without` are left out.
Picture MakeIcon(const BakedModel& model, const IconView& view, int size,
                 std::span<const std::string_view> without = {});
