#pragma once
#include "engine/scene/SceneObject.h"
#include "world/capsules/WorldCatchers.h"

#include <vector>

class VaelLaunchCapsule;
class VaelWorld;

/// Shows what big sweepers shoot, on its way to the catchers. On the world's object, since a shot flies on
/// when nobody is near its sweeper.
class VaelLaunches final : public Component {
    COMPONENT(VaelLaunches);

public:
    void Update();
    /// How many are on their way.
    int Count() const { return int(flights.size()); }

protected:
    void OnStart() override;

private:
    struct Flight {
        WorldCatchers::Shot shot;
        LaunchFlight way;
        Ref<VaelLaunchCapsule> capsule;
        Ref<SceneObject> guest; ///< at the catcher
        bool landed = false;
    };
    void Show(const WorldCatchers::Shot& shot);
    void Fly(Flight& flight);
    void Land(Flight& flight);

    Ref<VaelWorld> world;
    std::vector<Flight> flights;
};
