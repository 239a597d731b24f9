#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"

#include <string>
#include <string_view>

class VaelWorld;
struct CrewSender;

/// How tricks are celebrated: sounds, confetti, words on a banner; a crewmate's from afar. On the object of
/// the player at this machine.
class VaelTrickEffects final : public Component {
    COMPONENT(VaelTrickEffects);

public:
    /// Shows crewmates' tricks here from now on.
    void Listen(VaelWorld& world);

    void Turned(int turns, std::string_view name); ///< in the air
    void Landed(DVec3 at, std::string_view name, const Decimal& pay);
    void Wipeout(DVec3 at);

    /// For the display.
    struct Banner {
        std::string words, money;
        bool landed = false, wiped = false; ///< else it still flies
    };
    Event<const Banner&> Announced;

private:
    struct Told;
    void Hear(const Told& told, const CrewSender& from);
    void Crewmate(DVec3 at, const Told& told);
    Ref<VaelWorld> world;
};
