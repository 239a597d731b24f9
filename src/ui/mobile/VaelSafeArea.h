#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"
#include "engine/scene/Component.h"

#include <optional>

/// Keeps its element where no notch or round corner covers it, and always leaves a strip free at the top, so
/// that nothing jumps when an advert comes.
class VaelSafeArea final : public Component {
    COMPONENT(VaelSafeArea);

public:
    /// The height of that strip, in pixels. On a low screen, adverts are also lower.
    static float BannerPixels();

    /// The part of the screen that can be seen and touched, in pixels, if a phone reports it; otherwise the
    /// whole screen.
    static std::optional<Rect>& Screen();

protected:
    void OnCreated() override;
    void OnEnabled() override { Fit(); }

private:
    void Fit();
};
