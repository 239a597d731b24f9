#pragma once
#include "Game.h"

#include "engine/graphics/Picture.h"
#include "engine/maths/Rotation.h"
#include <span>
#include <string_view>

struct BakedModel;

/// A small picture of a model on a clear ground, as large as it fits, for menus and belts. Drawn by following rays, so it
/// needs no window and is the same on every machine. `view` turns the eye that looks at the model; parts named in `without`
/// are left out.
Picture MakeIcon(const BakedModel& model, Quat view, int size, std::span<const std::string_view> without = {});
