#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/capsules/VaelStationSites.h"

#include <vector>

class VaelDustStation;
class VaelWorld;

/// The building that takes the moon's dust: at home and, as copies, at three far sites. On its root object.
class VaelCollector final : public Component {
    COMPONENT(VaelCollector);

public:
    static constexpr int StructureId = -100; ///< under which belts know the intakes

    Ref<VaelWorld> world;
    Ref<VaelDustStation> receiver;
    std::vector<Ref<SceneObject>> intakeSockets; ///< where belts end; their +z points out of the wall
    VaelStationSites::Site site = VaelStationSites::North;

    /// Whether a belt that ends at a point in the world, give or take some metres, feeds this building.
    bool IntakeAt(Vec3 point, float tolerance) const;

private:
    void OnCreated() override;
};
