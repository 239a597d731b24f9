#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/player/body/LampSwitch.h"

namespace engine {
class Light;
class Material;
} // namespace engine

/// A vehicle's headlights and tail lights: their beams and their glowing glass. On the same object as the
/// view, which stores where they are.
class VaelVehicleLights final : public Component {
    COMPONENT(VaelVehicleLights);

public:
    void Set(bool on);
    bool On() const { return on; }
    void SetFloodlights(int level); ///< each level makes the headlights' beams brighter, wider and longer

protected:
    void OnCreated() override;

private:
    void AddHeadlight(Vec3 at);
    void AddTaillight(Vec3 at);
    Light& AddBeam(const char* name, Vec3 at, Vec3 turn);
    void AddPane(Vec3 at, Vec3 size, bool round, float turn, const std::shared_ptr<Material>& glass);

    Ref<SceneObject> rig; ///< holds all lights, so that they are switched together
    std::vector<Ref<Light>> headlights;
    LampSwitch lampSwitch;
    bool on = false;
    int level = -1; ///< the level last set by `SetFloodlights`; −1 before that
};
