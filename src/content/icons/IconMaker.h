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
    Vec3 eye;         ///< degrees: how far it looks down, from which side, and how far it tilts its head
    float handle = 1; ///< draws the part "Broom_Handle" shorter, so that the head is seen
    int pixels = 256; ///< across

    static constexpr int Large = 512; ///< for what a shop shows in the middle of the screen
};

/// A small picture of a model on a clear background, as large as it fits, for menus and belts. It is ray
/// traced, so it needs no window and is the same on every machine. Parts named in `without` are left out.
Picture MakeIcon(const BakedModel& model, const IconView& view,
                 std::span<const std::string_view> without = {});

/// Has a picture baked after all models, and registers it under a path as texture and as sprite; for
/// `sources` see `Bakery`.
void RegisterIcon(const std::string& path, const std::string& sources, std::function<Picture()> make);
