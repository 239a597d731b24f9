#pragma once
#include "Game.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollBar.h"

class VaelSmoothScroll;

/// The thumb of a slim scroll bar: faint at rest, brighter while the list moves, wider under the pointer,
/// orange while it is dragged. Put it on the object of its bar.
class VaelScrollThumb final : public Component {
    COMPONENT(VaelScrollThumb);

public:
    static constexpr float Rest = 6, Wide = 10; ///< the thumb's width at rest and under the pointer, in units

    Ref<Image> pill;
    Ref<ScrollBar> bar;
    Ref<VaelSmoothScroll> glide;

    void Update();

private:
    void OnDisabled() override;
    void Apply();

    float lit = 0, wide = 0, orange = 0; // progress towards each of these looks, 0 to 1
    double movedAt = -10;                // in unscaled seconds
    std::optional<float> lastValue;
};
