#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"

#include <array>
#include <cmath>
#include <cstdint>

/// The game on one air-hockey table, as one machine of a crew sees it: puck, rails, mallets, goals and the
/// opponent of somebody who plays alone. Side 0 stands at −x, side 1 at +x; places are in metres from the
/// table's middle. Between two crewmates, the puck is run by the machine of the one in whose half it is.
class HockeyTable {
public:
    enum class Player : uint8_t { Nobody, Local, Crewmate, Computer };

    static constexpr float HalfLength = 1, HalfWidth = 0.5f, Corner = 0.15f, GoalHalf = 0.165f;
    static constexpr float PuckRadius = 0.04f, MalletRadius = 0.048f;
    static constexpr int Winning = 10;

    struct Puck {
        /// Grows with each serve and each hand-over, and goes round: the newer word counts, and of two equal
        /// ones the left player's.
        uint16_t turn = 0;
        int8_t owner = -1; ///< the side that runs it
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

    // Who plays
    void SetPlayers(Player left, Player right);
    Player Plays(int side) const { return players[size_t(side)]; }
    int LocalSide() const; ///< −1 while the player is elsewhere
    /// Where the player, or this machine's computer, wants a mallet.
    void Steer(int side, Vec2 to) { mallets[size_t(side)].target = Reach(side, to); }
    /// The nearest point that a mallet can get to.
    static Vec2 Reach(int side, Vec2 point);

    void Step(float seconds);
    bool Still() const; ///< nobody is here, and nothing moves

    // As it is shown
    Vec2 Mallet(int side) const { return mallets[size_t(side)].at; }
    Vec2 Target(int side) const { return mallets[size_t(side)].target; }
    /// Where the puck is drawn: without the jumps of what is heard.
    Vec2 ShownPuck() const { return puck.at + shownOff; }
    float PuckTurn() const { return turned; } ///< degrees
    const Score& Goals() const { return score; }

    // With crewmates
    const Puck& Now() const { return puck; }
    /// This machine decides where the puck is.
    bool Runs() const;
    /// Whether this machine's word on the puck is worth hearing. After a hand-over it goes on for a moment,
    /// in case that got lost.
    bool TellsPuck() const { return Runs() || (LocalSide() >= 0 && clock < handedOver + HandOverSeconds); }
    void HearMallet(int side, Vec2 at);
    void HearPuck(const Puck& told);
    void HearServe(const Puck& told, const Score& goals);
    void HearGoal(const Score& goals, int scorer);

    /// A serve, a hand-over or a new game, decided here: crewmates must hear of it.
    Event<> Decided;
    Event<int> Scored; ///< by a side, here or at a crewmate's
    enum class Hit { Rail, Mallet };
    Event<Hit, float> Bounced; ///< m/s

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

    // Seconds that the table has run
    double clock = 0;
    double serveAt = Never, newGameAt = Never; ///< `Never` for none
    double puckHeardAt = Never, handedOver = Never;
    int server = 0;
};
