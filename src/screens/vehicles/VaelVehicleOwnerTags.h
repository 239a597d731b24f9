#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <string>

class Ride;
namespace engine {
class Canvas;
class Text;
} // namespace engine

/// Shows a tag above the vehicle that the player looks at, with its owner and its model, and from farther
/// away also the distance.
class VaelVehicleOwnerTags final : public Component {
    COMPONENT(VaelVehicleOwnerTags);

public:
    /// Creates it, once for the whole program.
    static void Create();

    void LateUpdate();

    /// The text of a tag. The distance is rounded to 5 m, and left out if it is short.
    static std::string Label(const std::string& vehicle, float metres);

private:
    void Aim();
    static std::string Whose(const Ride& ride);
    static DVec3 Top(const Ride& ride);

    Ref<Canvas> canvas;
    Ref<Text> tag;
    Ref<Ride> shown;
    float alpha = 0;
    double seenAt = -10, nextAim = 0; ///< unscaled time
};
