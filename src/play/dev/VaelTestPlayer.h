#pragma once
#include "engine/scene/Component.h"
#include "play/dev/FakeCrewmate.h"

#include <optional>

class VaelWalker;

/// Somebody to run over: a fake crewmate who stands still and looks at the player, and who, once knocked
/// flying, gets up and walks home. On their astronaut.
class VaelTestPlayer final : public Component {
    COMPONENT(VaelTestPlayer);

public:
    /// Puts one `ahead` metres in front of the player, each further one more to the side; none before there
    /// is ground.
    static VaelTestPlayer* Add(VaelWalker& player, float ahead);
    static int Clear(); ///< returns how many have gone

    void Update();

private:
    void Lie(DVec3 at, Vec3 velocity);
    void Stand();

    Ref<VaelWalker> player;
    std::optional<FakeCrewmate> body;
    DVec3 home{0};
    MoonPlace here;       ///< under their feet
    double walkAfter = 0; ///< game time
};
