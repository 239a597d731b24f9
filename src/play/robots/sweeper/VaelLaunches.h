#pragma once
#include "engine/scene/SceneObject.h"
#include "world/capsules/WorldCatchers.h"

#include <vector>

class VaelLaunchCapsule;
class VaelWorld;

/// Shows the capsules that big sweepers shoot, on their way to the catchers. On the world's object, since a
/// capsule flies on even if nobody is near its sweeper.
class VaelLaunches final : public Component {
    COMPONENT(VaelLaunches);

public:
    void Update();
    /// How many capsules are flying, or have landed in the last 12 seconds.
    int Count() const { return int(flights.size()); }

protected:
    void OnStart() override;

private:
    struct Flight {
        WorldCatchers::Shot shot;
        LaunchFlight way;
        Ref<VaelLaunchCapsule> capsule;
        Ref<SceneObject> guest; ///< a physics body at the catcher, so that the catcher's parts move
        bool landed = false;
    };
    void Show(const WorldCatchers::Shot& shot);
    void Fly(Flight& flight);
    void Land(Flight& flight);

    Ref<VaelWorld> world;
    std::vector<Flight> flights;
};
