#pragma once
#include "Game.h"
#include "engine/maths/Random.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A position of chess and all that may follow from it: legal moves, how a game ends, and what a simple
/// opponent would play. It knows no table and no crew, so it can be copied to a worker.
///
/// Squares count from a1 = 0 over h1 = 7 to h8 = 63. White is 1, black −1; a piece is its kind, negative for
/// black, and 0 is an empty square.
class VaelChessRules {
public:
    enum Kind : int8_t { Pawn = 1, Knight, Bishop, Rook, Queen, King };
    static constexpr int White = 1, Black = -1;

    struct Move {
        int8_t from = 0, to = 0;
        int8_t promotion = 0; ///< a kind
        bool Is(int fromSquare, int toSquare) const { return from == fromSquare && to == toSquare; }
    };
    /// What a move has changed.
    struct Undo {
        Move move;
        int8_t captured = 0, captureSquare = 0; ///< not `to` when a pawn was taken in passing
        int8_t castling = 0, enPassant = -1;    ///< before it
        int halfMoves = 0, fullMoves = 1;       ///< the same
        int8_t moved = 0;                       ///< the piece, before it became another
    };
    enum class Result { Playing, WhiteMates, BlackMates, Stalemate, FiftyMoves, Repetition, Material };

    VaelChessRules() { Reset(); }
    void Reset();

    /// Positions as text, in the Forsyth-Edwards notation. False for what is none; then nothing changes.
    bool FromFen(std::string_view fen);
    std::string ToFen() const;

    int At(int square) const { return board[size_t(square)]; }
    int Side() const { return side; } ///< who is to move
    int KingSquare(int colour) const; ///< −1 without one
    bool InCheck(int colour) const;
    std::vector<Move> Legal(bool capturesOnly = false);
    /// Plays the legal move between two squares; a pawn that arrives becomes a queen. None if there is no
    /// such move.
    std::optional<Undo> Play(int from, int to);
    Result State();

    /// The opponent's choice, `depth` half-moves ahead, each first move's worth blurred by up to `noise`
    /// hundredths of a pawn. None when the game is over.
    std::optional<Move> BestMove(SeededRandom& random, int depth, int noise);

private:
    enum Castling : int8_t { WhiteShort = 1, WhiteLong = 2, BlackShort = 4, BlackLong = 8, AllCastling = 15 };

    std::string Key() const; ///< what counts as the same position
    bool Attacked(int square, int by) const;
    std::vector<Move> Pseudo(bool capturesOnly) const;
    void AddPawnMoves(std::vector<Move>& moves, int from, bool capturesOnly) const;
    void AddSteps(std::vector<Move>& moves, int from, bool capturesOnly) const;
    void AddCastling(std::vector<Move>& moves, int from) const;
    Undo Make(Move move);
    void Unmake(const Undo& undo);
    void MoveRook(const Move& kingMove, bool back);
    bool TooLittle() const;

    int Evaluate() const; ///< hundredths of a pawn, for the side to move
    int Worth(const Move& move) const;
    void Order(std::vector<Move>& moves) const;
    int Search(int depth, int alpha, int beta);
    int Quiet(int alpha, int beta, int depth);

    std::array<int8_t, 64> board{};
    int side = White;
    int8_t castling = AllCastling, enPassant = -1; ///< the square that a pawn has skipped
    int halfMoves = 0, fullMoves = 1;              ///< since a pawn moved or a piece was taken; from 1 on
    std::vector<std::string> history;              ///< the keys of the game's positions
};
