#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "engine/scene/SceneObject.h"
#include "play/player/prompts/Interaction.h"
#include "services/crew/Machine.h"

#include <functional>

class VaelGameLounge;

/// A place in a lounge, on the floor below the hips of whoever takes it, who looks along +z. The lounge knows
/// who that is.
class VaelLoungeSpot final : public Interaction {
    COMPONENT(VaelLoungeSpot, Interaction);

public:
    enum class Kind { Seat, ChessWhite, ChessBlack, HockeyLeft, HockeyRight };

    explicit VaelLoungeSpot(Kind kind = Kind::Seat) : kind(kind) { reach = 3.2f; }

    void Offer(Prompts& prompts) override;

    bool AtTable() const { return kind != Kind::Seat; }
    bool Seated() const { return kind <= Kind::ChessBlack; } ///< else the player stands
    bool Mine() const { return mine; }
    Machine Crewmate() const { return crewmate; } ///< who has it; none when it is free, or the player's
    /// The middle of whoever is there.
    DVec3 BodyPosition() const;

    const Kind kind;
    Ref<VaelGameLounge> lounge;
    int number = 0; ///< in the lounge, by which crewmates name it

    struct Eyes {
        DVec3 position;
        Quat rotation;
    };
    /// Where a player looks at their table from; the table sets this once one can play there.
    std::function<Eyes()> eyes;

private:
    friend VaelGameLounge;
    bool mine = false;
    Machine crewmate;
};
