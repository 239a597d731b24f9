#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// A place in a lounge, on the floor below the hips of whoever takes it, who looks along +z.
class VaelLoungeSpot final : public Component {
    COMPONENT(VaelLoungeSpot);

public:
    enum class Kind { Seat, ChessWhite, ChessBlack, HockeyLeft, HockeyRight };

    explicit VaelLoungeSpot(Kind kind = Kind::Seat) : kind(kind) {}

    const Kind kind;
};
