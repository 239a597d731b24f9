#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// Notices the stations that the player comes near: from then on the whole crew can travel there. On the
/// player's object.
class VaelStationFinder final : public Component {
    COMPONENT(VaelStationFinder);

public:
    static constexpr float Near = 100; ///< a station is found within this many metres of its middle

    void Update();

private:
    void OnStart() override;
    void Tell(int station);

    double nextLook = 0;
};
