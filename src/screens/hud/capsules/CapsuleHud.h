#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/scene/Component.h"

#include <string_view>

/// Shows what the player's hands do with capsules: the aim ring's colour over one, and what he was given for
/// one. On the player's object.
class CapsuleHud final : public Component {
    COMPONENT(CapsuleHud);

protected:
    void OnStart() override;
    void OnDestroyed() override;

private:
    void ShowGain(DVec3 place, std::string_view words, bool money);
};
