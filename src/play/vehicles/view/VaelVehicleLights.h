#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Light;
class Material;
} // namespace engine

/// A vehicle's headlights and tail lamps: the beams, and the glass that glows before them. Beside the view,
/// which knows where they are.
class VaelVehicleLights final : public Component {
    COMPONENT(VaelVehicleLights);

public:
    void Set(bool on);
    bool On() const { return on; }
    void SetFloodlights(int level); ///< brighter, wider, further with each

protected:
    void OnCreated() override;

private:
    void AddHeadlight(Vec3 at);
    void AddTaillight(Vec3 at);
    Light& AddBeam(const char* name, Vec3 at, Vec3 turn);
    void AddPane(Vec3 at, Vec3 size, bool round, float turn, const std::shared_ptr<Material>& glass);

    Ref<SceneObject> rig; ///< switched as one
    std::vector<Ref<Light>> headlights;
    bool on = false;
    int level = -1; ///< of the beams now
};
