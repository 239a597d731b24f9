#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"
#include "engine/scene/Component.h"

#include <optional>

/// Keeps its element where no notch or round corner covers it. It always leaves a strip free at the top, so
/// that nothing moves when an advert appears there.
class VaelSafeArea final : public Component {
    COMPONENT(VaelSafeArea);

public:
    /// The height of that strip in pixels; less on screens that are less than 1080 pixels high.
    static float BannerPixels();

    /// The part of the screen that can be seen and touched, in pixels; none means the whole screen. No
    /// platform sets this yet.
    static std::optional<Rect>& Screen();

protected:
    void OnCreated() override;
    void OnEnabled() override { Fit(); }

private:
    void Fit();
};
