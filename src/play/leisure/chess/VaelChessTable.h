#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Task.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"
#include "play/player/prompts/Interaction.h"
#include "rules/leisure/VaelChessRules.h"
#include "services/crew/Machine.h"

#include <optional>
#include <vector>

struct ChessAsked;
struct ChessTold;
struct CrewSender;

/// A chess table with its game and pieces, and a computer opponent for a player who is alone. White sits at
/// +z. Each player's computer has its own copy of the game, and none outranks the others.
class VaelChessTable final : public Interaction {
    COMPONENT(VaelChessTable, Interaction);

public:
    static constexpr float Square = 0.08f, Top = 0.761f; ///< metres: a square's side; the board's height

    VaelChessTable() { reach = 3.2f; }

    Ref<SceneObject> pieceTemplates; ///< its children are the twelve kinds, "white pawn" to "black king"

    enum class Player { Nobody, Local, Crewmate, Computer };
    Player Plays(int colour) const;
    int LocalColour() const; ///< 1 for white, −1 for black, 0 if the player isn't at this table
    Machine Crewmate(int colour) const;

    const VaelChessRules& Game() const { return rules; }
    VaelChessRules::Result Result() const { return result; }
    bool Playing() const { return result == VaelChessRules::Result::Playing; }
    bool Sliding() const; ///< whether a piece is moving
    int LastFrom() const { return lastFrom; }
    int LastTo() const { return lastTo; }

    /// Makes a move for the side whose turn it is. Returns false if the rules forbid it.
    bool Play(int from, int to);
    void NewGame();
    std::vector<int> TargetsOf(int square);

    /// Where a square's middle is, on the table's own axes.
    static Vec3 PlaceOf(int square);
    /// The square at which a line of sight ends; −1 if it misses the board.
    int SquareOn(const Camera::Ray& look) const;

    void Offer(Prompts& prompts) override; ///< offers one of the two seats
    void Update();

private:
    struct Piece {
        Ref<SceneObject> object;
        int code = 0;
        int square = -1; ///< −1 once it is taken, and stands beside the board
        Vec3 from{0}, to{0};
        double start = 0; ///< game time at which it begins to move
        float length = 0; ///< seconds that its move takes; 0 while it stands
    };

    void OnStart() override;
    VaelLoungeSpot* Seat(int colour) const;
    VaelLoungeSpot::Eyes EyesOf(int colour) const;
    void SeatChanged(VaelLoungeSpot& spot);
    void Greet(Machine machine);
    void Hear(const ChessTold& told, const CrewSender& from);
    void HearAsked(const ChessAsked& asked, const CrewSender& from);
    bool Follow(const ChessTold& told);
    void CountAndTell();
    void Tell(bool answer = false, Machine to = {}) const;

    /// Puts the pieces on the squares where `rules` has them, and the taken ones beside the board.
    void SetUp();
    void Show(const VaelChessRules::Undo& move);
    Piece& Add(int code, int square, Vec3 place);
    void BecomeCode(Piece& piece, int code) const;
    Piece* On(int square);
    void Slide(Piece& piece, Vec3 to, float wait, float length) const;
    Vec3 BesideBoard(int code) const; ///< where the next taken piece of the same colour goes
    void MovePieces();
    void Sound(bool captured) const;
    void Think();

    VaelChessRules rules;
    VaelChessRules::Result result = VaelChessRules::Result::Playing;
    int sequence = 0, lastFrom = -1, lastTo = -1;
    double nextWord = 0; ///< unscaled time from which a player who sits here tells the crew the game again
    /// Whether the player has begun a game against the computer. It goes on when crewmates join, until one of
    /// them takes the other seat.
    bool againstComputer = false;
    std::vector<Piece> pieces;
    std::vector<Ref<SceneObject>> spare; ///< objects without a piece, to be used again

    Task<std::optional<VaelChessRules::Move>> thinking; ///< the computer's next move
    int thinkingOf = -1;                                ///< `sequence` when `thinking` began
    double moveAt = 0;                                  ///< game time before which the computer doesn't move
};
