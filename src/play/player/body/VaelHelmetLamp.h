#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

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
    int testLevel = -1; ///< for developers: in place of the bought one; negative: none
    float pitch = 12;   ///< degrees by which the beam points below the horizon

    /// Sets a crewmate's lamp to what their messages say.
    void Receive(bool on, int level, float pitch);

    void LateUpdate();

    /// Tells shaders about the lamps nearest to the camera from now on.
    static void Install();

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    void FollowUpgrades();
    void Place();
    float Flicker(float amount);
    static void Publish();

    Ref<VaelPlayerVisual> visual;
    Ref<Light> light;
    Ref<SceneObject> head, lenses;
    float indoors = 0; ///< 1 in a lit room

    // When it flickers, in game time
    double nextDip = 0, dipEnd = 0;
    float dipDepth = 0, seed = 0;
};
