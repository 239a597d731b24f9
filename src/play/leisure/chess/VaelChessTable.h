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

/// A chess table: its game, the pieces that stand on it, and the opponent of somebody who plays alone. White
/// sits at +z. Every machine of a crew has the same game; nobody's counts more.
class VaelChessTable final : public Interaction {
    COMPONENT(VaelChessTable, Interaction);

public:
    static constexpr float Square = 0.08f, Top = 0.761f; ///< metres

    VaelChessTable() { reach = 3.2f; }

    Ref<SceneObject> pieceTemplates; ///< its children are the twelve kinds, "white pawn" to "black king"

    enum class Player { Nobody, Local, Crewmate, Computer };
    Player Plays(int colour) const;
    int LocalColour() const; ///< 1 white, −1 black, 0 for a player who isn't here
    Machine Crewmate(int colour) const;

    const VaelChessRules& Game() const { return rules; }
    VaelChessRules::Result Result() const { return result; }
    bool Playing() const { return result == VaelChessRules::Result::Playing; }
    bool Sliding() const; ///< a piece is on its way
    int LastFrom() const { return lastFrom; }
    int LastTo() const { return lastTo; }

    bool Play(int from, int to); ///< by whoever sits here; false for what the rules forbid
    void NewGame();
    std::vector<int> TargetsOf(int square);

    /// Where a square's middle is, on the table's own axes.
    static Vec3 PlaceOf(int square);
    /// The square that a look meets; −1 beside the board.
    int SquareOn(const Camera::Ray& look) const;

    void Offer(Prompts& prompts) override; ///< the nearer seat
    void Update();

private:
    struct Piece {
        Ref<SceneObject> object;
        int code = 0;
        int square = -1; ///< −1: taken, it stands beside the board
        Vec3 from{0}, to{0};
        double start = 0; ///< game time
        float length = 0; ///< seconds; 0: it stands
    };

    void OnStart() override;
    VaelLoungeSpot* Seat(int colour) const;
    VaelLoungeSpot::Eyes EyesOf(int colour) const;
    void SeatChanged(VaelLoungeSpot& spot);
    void Hear(const ChessTold& told, const CrewSender& from);
    void HearAsked(const ChessAsked& asked, const CrewSender& from);
    bool Follow(const ChessTold& told);
    void CountAndTell();
    void Tell(bool answer = false, Machine to = {}) const;

    /// Puts all pieces where the rules have them.
    void SetUp();
    void Show(const VaelChessRules::Undo& move);
    Piece& Add(int code, int square, Vec3 place);
    void BecomeCode(Piece& piece, int code) const;
    Piece* On(int square);
    void Slide(Piece& piece, Vec3 to, float wait, float length) const;
    Vec3 BesideBoard(int code) const; ///< for the next taken piece of its colour
    void MovePieces();
    void Sound(bool captured) const;
    void Think();

    VaelChessRules rules;
    VaelChessRules::Result result = VaelChessRules::Result::Playing;
    int sequence = 0, lastFrom = -1, lastTo = -1;
    bool againstComputer = false; ///< it goes on when friends join the shift, unless one takes its seat
    std::vector<Piece> pieces;
    std::vector<Ref<SceneObject>> spare; ///< objects of pieces that are gone

    Task<std::optional<VaelChessRules::Move>> thinking; ///< of the computer
    int thinkingOf = -1;                                ///< the game's number when it began
    double moveAt = 0;                                  ///< game time
};
