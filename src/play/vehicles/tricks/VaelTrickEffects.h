#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"

#include <string>
#include <string_view>

class VaelWorld;
struct CrewSender;

/// Celebrates tricks with sounds, confetti and a banner, and also shows those of crewmates nearby. On this
/// computer's player.
class VaelTrickEffects final : public Component {
    COMPONENT(VaelTrickEffects);

public:
    /// Shows crewmates' tricks here from now on.
    void Listen(VaelWorld& world);

    void Turned(int turns, std::string_view name); ///< call this after each turn in the air
    void Landed(DVec3 at, std::string_view name, const Decimal& pay);
    void Wipeout(DVec3 at);

    /// What the display shows about a trick.
    struct Banner {
        std::string words, money;
        bool landed = false, wiped = false; ///< both false in the air, both true after a bad landing
    };
    Event<const Banner&> Announced;

private:
    struct Told;
    void Hear(const Told& told, const CrewSender& from);
    void Crewmate(DVec3 at, const Told& told);
    Ref<VaelWorld> world;
};
