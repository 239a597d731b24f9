#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"

#include <array>
#include <cmath>
#include <cstdint>

/// The game on one air-hockey table, as one player's computer simulates it: puck, rails, mallets, goals, and
/// an opponent for players who are alone. Side 0 is at −x, side 1 at +x; places are in metres from the
/// table's middle. Between two crewmates, the puck is simulated by the computer of the one in whose half it
/// is.
class HockeyTable {
public:
    enum class Player : uint8_t { Nobody, Local, Crewmate, Computer };

    static constexpr float HalfLength = 1, HalfWidth = 0.5f, Corner = 0.15f, GoalHalf = 0.165f;
    static constexpr float PuckRadius = 0.04f, MalletRadius = 0.048f;
    static constexpr int Winning = 10;

    struct Puck {
        /// Grows with each serve and each hand-over, and wraps round. If two reports name different owners,
        /// the one with the newer number counts; if the numbers are equal, the one that names the left
        /// player.
        uint16_t turn = 0;
        int8_t owner = -1; ///< between crewmates, the side whose player simulates it; −1 for none
        bool inGoal = false;
        Vec2 at{0}, velocity{0};

        template <class V> void Visit(V& v) {
            v(turn, owner, inGoal, at, velocity);
            v.Check(owner >= -1 && owner <= 1 && Dot(at, at) < 9 && Dot(velocity, velocity) < 100,
                    "Hockey puck");
        }
    };
    struct Score {
        std::array<uint8_t, 2> goals{};

        int Winner() const { return goals[0] >= Winning ? 0 : goals[1] >= Winning ? 1 : -1; }
        bool operator==(const Score&) const = default;
        template <class V> void Visit(V& v) {
            v(goals);
            v.Check(goals[0] <= Winning && goals[1] <= Winning, "Hockey score");
        }
    };

    HockeyTable();

    // The players and their mallets
    void SetPlayers(Player left, Player right);
    Player Plays(int side) const { return players[size_t(side)]; }
    int LocalSide() const; ///< −1 while the player is elsewhere
    /// Sets where the player, or the opponent that this computer plays, wants a mallet.
    void Steer(int side, Vec2 to) { mallets[size_t(side)].target = Reach(side, to); }
    /// `point` itself, or a point near it if this side's mallet can't reach it.
    static Vec2 Reach(int side, Vec2 point);

    void Step(float seconds);
    bool Still() const; ///< whether nobody plays and nothing moves

    // As it is shown
    Vec2 Mallet(int side) const { return mallets[size_t(side)].at; }
    Vec2 Target(int side) const { return mallets[size_t(side)].target; }
    /// Where the puck is drawn. It glides, even if a crewmate's reports make the real one jump a little.
    Vec2 ShownPuck() const { return puck.at + shownOff; }
    float PuckTurn() const { return turned; } ///< degrees
    const Score& Goals() const { return score; }

    // With crewmates
    const Puck& Now() const { return puck; }
    /// Whether this computer simulates the puck.
    bool Runs() const;
    /// Whether this computer sends the puck's state to crewmates: while it simulates the puck, and for a
    /// moment after a hand-over, in case that message was lost.
    bool TellsPuck() const { return Runs() || (LocalSide() >= 0 && clock < handedOver + HandOverSeconds); }
    void HearMallet(int side, Vec2 at);
    void HearPuck(const Puck& told);
    void HearServe(const Puck& told, const Score& goals);
    void HearGoal(const Score& goals, int scorer);

    /// Raised after a serve, a hand-over or a new game that was decided here, so that crewmates can be sent
    /// the result.
    Event<> Decided;
    Event<int> Scored; ///< the side that scored, here or in a crewmate's report
    enum class Hit { Rail, Mallet };
    Event<Hit, float> Bounced; ///< what the puck has hit, and how fast, in m/s

private:
    static constexpr double Never = -99, HandOverSeconds = 0.4;

    struct MalletState {
        Vec2 at{0}, velocity{0}, target{0}, glide{0}, heard{0};
        double heardAt = Never;
    };

    void NewGame(int server);
    void Serve(int side);
    void MayServe();
    void Goal(int scorer);
    bool HearsCrewmate() const;
    bool Counts(const Puck& told) const;
    void Take(const Puck& told);

    void Aim(int side);
    void Tick(float seconds);
    void MoveMallet(int side, float seconds);
    void MovePuck(float seconds);
    void PushPuck(const MalletState& mallet);
    void HandOver();
    void Guess(float seconds);
    void Ease(float seconds, Vec2 before);
    static bool Contain(Vec2& at, Vec2& velocity, bool mouth);

    std::array<Player, 2> players{};
    std::array<MalletState, 2> mallets;
    Puck puck;
    Score score;
    Vec2 shownOff{0};
    float turned = 0;

    // In seconds that the table has run
    double clock = 0;
    double serveAt = Never, newGameAt = Never; ///< `Never` for none
    double puckHeardAt = Never, handedOver = Never;
    /// The side that serves next.
    int server = 0;
};
