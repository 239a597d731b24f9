#pragma once
#include "engine/scene/Component.h"
#include "play/dev/FakeCrewmate.h"

#include <optional>

class VaelWalker;

/// Somebody to run over: a fake crewmate who stands at his spot and looks at the player. Whoever knocks him
/// flying sees him get up and walk home. On his astronaut.
class VaelTestPlayer final : public Component {
    COMPONENT(VaelTestPlayer);

public:
    /// So many metres before the player, each next one farther aside; none before there is ground.
    static VaelTestPlayer* Add(VaelWalker& player, float ahead);
    static int Clear(); ///< returns how many have gone

    void Update();

private:
    void Lie(DVec3 at, Vec3 velocity);
    void Stand();

    Ref<VaelWalker> player;
    std::optional<FakeCrewmate> body;
    DVec3 home{0};
    MoonPlace here;       ///< under his feet
    double walkAfter = 0; ///< game time
};
