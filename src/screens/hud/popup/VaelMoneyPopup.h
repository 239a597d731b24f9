#pragma once
#include "Game.h"
#include "engine/ui/Text.h"

#include <string_view>

/// A text that rises from a point in the world, wobbles, fades and disappears: money earned, dust delivered.
/// It stops while the game is paused. Several that appear together are shown below each other.
class VaelMoneyPopup final : public Component {
    COMPONENT(VaelMoneyPopup);

public:
    /// `up` is the direction in which it rises. Money is large and orange, other words are smaller and pale.
    static VaelMoneyPopup& Spawn(DVec3 position, Vec3 up, std::string_view words, bool money);

    void LateUpdate() { Place(); }

private:
    void Place();
    void FindLine();
    float Size() const;

    Ref<Text> text;
    DVec3 origin{0};
    Vec3 up{0}, drift{0};          ///< `drift` is the whole sideways movement in metres
    double born = 0;               ///< game time
    float phase = 0, distance = 1; ///< `phase` of the wobble in radians; `distance` from the eye in metres
    int line = 0;                  ///< how many lines it is moved down to keep clear of others
};
