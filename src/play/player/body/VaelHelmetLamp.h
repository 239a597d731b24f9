#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/player/body/LampSwitch.h"

class VaelPlayerVisual;
namespace engine {
class Light;
}

/// The lamp on an astronaut's helmet. Better ones are bought; the first ones flicker. On the object of the
/// player or of a crewmate, beside their `VaelPlayerVisual`.
class VaelHelmetLamp final : public Component {
    COMPONENT(VaelHelmetLamp);

public:
    bool on = true;
    int level = 0;
    int testLevel = -1; ///< for developers: replaces the bought level, unless negative
    float pitch = 12;   ///< degrees by which the beam points below the horizon

    /// Sets a crewmate's lamp to what their messages say.
    void Receive(bool on, int level, float pitch);

    void LateUpdate();

    /// From now on, gives shaders the lamps that are nearest to the camera.
    static void Install();

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    void FollowUpgrades();
    void Place();
    float Flicker(float amount);
    bool OthersCalm(double now) const;
    static void Publish();

    Ref<VaelPlayerVisual> visual;
    Ref<Light> light;
    LampSwitch lampSwitch;
    Ref<SceneObject> head, lenses;
    float indoors = 0; ///< 0 outside to 1 in a room, changing gradually

    // Flickering: the game times at which the next dip begins and this one ends
    double nextDip = 0, dipEnd = 0;
    float dipDepth = 0, seed = 0;
    int dips = 0; ///< in a row so far
};
