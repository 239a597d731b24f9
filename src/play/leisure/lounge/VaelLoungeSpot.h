#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "engine/scene/SceneObject.h"
#include "play/player/prompts/Interaction.h"
#include "services/crew/Machine.h"

#include <functional>

class VaelGameLounge;

/// A place for one player in a lounge, who looks along +z. The object lies on the floor below the player's
/// hips. `VaelGameLounge` decides who has it.
class VaelLoungeSpot final : public Interaction {
    COMPONENT(VaelLoungeSpot, Interaction);

public:
    enum class Kind { Seat, ChessWhite, ChessBlack, HockeyLeft, HockeyRight };

    explicit VaelLoungeSpot(Kind kind = Kind::Seat) : kind(kind) { reach = 3.2f; }

    void Offer(Prompts& prompts) override;

    bool AtTable() const { return kind != Kind::Seat; }
    bool Seated() const { return kind <= Kind::ChessBlack; } ///< else the player stands
    bool Mine() const { return mine; }
    Machine Crewmate() const { return crewmate; } ///< who has this place; none if it is free or the player's
    /// The middle of the body of a player who has this place.
    DVec3 BodyPosition() const;

    const Kind kind;
    Ref<VaelGameLounge> lounge;
    int number = 0; ///< index among the lounge's spots; messages name the spot by it

    struct Eyes {
        DVec3 position;
        Quat rotation;
    };
    /// From where a player at this place sees the table. Set by the table; until then nobody can play there.
    std::function<Eyes()> eyes;

private:
    friend VaelGameLounge;
    bool mine = false;
    Machine crewmate;
    double heardAt = 0; ///< unscaled time when `crewmate` last said that they have this place
};
