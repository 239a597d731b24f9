#pragma once
#include "engine/scene/Component.h"
#include "play/dev/FakeCrewmate.h"

#include <optional>

class VaelWalker;

/// Somebody to run over: a fake crewmate who stands still and looks at the player. After being knocked over,
/// they get up and walk home. On the crewmate's astronaut.
class VaelTestPlayer final : public Component {
    COMPONENT(VaelTestPlayer);

public:
    /// Puts a test player `ahead` metres in front of the player, or to the right or left of that place if
    /// there are others already. Null while there is no ground.
    static VaelTestPlayer* Add(VaelWalker& player, float ahead);
    static int Clear(); ///< removes all, and returns how many there were

    void Update();

private:
    void Lie(DVec3 at, Vec3 velocity);
    void Stand();

    Ref<VaelWalker> player;
    std::optional<FakeCrewmate> body;
    DVec3 home{0};
    MoonPlace here;       ///< under their feet
    double walkAfter = 0; ///< game time from which they may walk home
};
