#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"
#include "play/player/prompts/Interaction.h"
#include "rules/leisure/HockeyTable.h"
#include "services/crew/Machine.h"

#include <optional>

struct CrewSender;
struct HockeyAsked;
struct HockeyGoal;
struct HockeyMallet;
struct HockeyPuck;
struct HockeyServe;
namespace engine {
class Text;
}

/// An air-hockey table that lies along x; the left player stands at −x. Shows the game, lets the player steer
/// their mallet, and keeps the game the same for the whole crew.
class VaelAirHockey final : public Interaction {
    COMPONENT(VaelAirHockey, Interaction);

public:
    static constexpr float Surface = 0.83f; ///< metres above the table's origin

    VaelAirHockey() { reach = 3.2f; }

    Ref<SceneObject> puck, malletLeft, malletRight;
    Ref<SceneObject> displayLeft, displayRight; ///< the score is on their +z side

    const HockeyTable& Game() const { return table; }
    DVec3 MalletWorld(int side) const;
    /// Finds the table nearest to a player at `to`, and sets `side` to the end at which they stand. None if
    /// no table's middle is within three metres.
    static VaelAirHockey* Nearest(DVec3 to, int& side);

    void Offer(Prompts& prompts) override; ///< offers one end of the table
    void Update();

private:
    void OnStart() override;
    VaelLoungeSpot* Spot(int side) const;
    HockeyTable::Player Plays(int side) const;
    void SpotChanged(VaelLoungeSpot& spot);

    /// What the player at one end sees, in the table's space. The pointer is measured in heights of the
    /// picture, from its lower left corner.
    struct View {
        Vec3 from;
        Quat turn;
        float tangent, aspect;
        std::optional<Vec2> OnTable(Vec2 pointer) const;
        Vec2 PointerAt(Vec2 place) const;
    };
    View ViewOf(int side) const;
    Vec2 PointerMove(const View& view) const;
    void Steer(int side);

    void Place();
    void ShowAim() const;
    Ref<Text> AddScore(SceneObject* display) const;
    void ShowScore();
    std::string Label(int viewer) const;
    void SoundHit(HockeyTable::Hit what, float speed);
    void Celebrate(int scorer);

    // With the crew
    int Station() const;
    bool Counts(int station, const CrewSender& from) const;
    void TellDecision();
    void Answer(Machine machine);
    void TellSamples();
    void Hear(const HockeyMallet& told, const CrewSender& from);
    void Hear(const HockeyPuck& told, const CrewSender& from);
    void Hear(const HockeyServe& told, const CrewSender& from);
    void Hear(const HockeyGoal& told, const CrewSender& from);
    void Hear(const HockeyAsked& told, const CrewSender& from);

    HockeyTable table;
    std::optional<Vec2> pointer; ///< none while the player isn't at this table
    Ref<Text> scores[2];
    HockeyTable::Score shown;
    double nextSample = 0; ///< unscaled time from which `TellSamples` sends again
    double nextSound = 0;  ///< game time from which a hit can be heard again
};
