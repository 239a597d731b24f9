#pragma once
#include "Game.h"

#include "engine/graphics/Picture.h"
#include "engine/maths/Rotation.h"
#include <functional>
#include <span>
#include <string>
#include <string_view>

struct BakedModel;

struct IconView {
    Vec3 eye;         ///< degrees: how far the camera looks down, from which side, and its roll
    float handle = 1; ///< length factor of the part "Broom_Handle": less leaves more room for the head
    int pixels = 256; ///< width and height

    static constexpr int Large = 512; ///< `pixels` of pictures that menus show large
};

/// Makes a picture of a model for menus, on a transparent background and as large as fits. It is ray traced,
/// so it needs no window and is the same on every computer. Parts named in `without` are left out.
Picture MakeIcon(const BakedModel& model, const IconView& view,
                 std::span<const std::string_view> without = {});

/// Has the picture baked after all models, and registers it under `path` as a texture and as a sprite.
/// `sources` are explained at `Bakery::Register`.
void RegisterIcon(const std::string& path, const std::string& sources, std::function<Picture()> make);
