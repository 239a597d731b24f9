#pragma once
#include "Game.h"
#include "engine/maths/Random.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A position of chess and all that may follow from it: legal moves, how a game ends, and what a simple
/// opponent would play. It depends on neither table nor crew, so it can be copied to a worker.
///
/// Squares count from a1 = 0 over h1 = 7 to h8 = 63. White is 1, black −1; a piece is its kind, negative for
/// black, and 0 is an empty square.
class VaelChessRules {
public:
    enum Kind : int8_t { Pawn = 1, Knight, Bishop, Rook, Queen, King };
    static constexpr int White = 1, Black = -1;

    struct Move {
        int8_t from = 0, to = 0;
        int8_t promotion = 0; ///< the `Kind` that a pawn becomes; 0 for none
        bool Is(int fromSquare, int toSquare) const { return from == fromSquare && to == toSquare; }
    };
    /// What a move has changed, so that it can be taken back.
    struct Undo {
        Move move;
        int8_t captured = 0, captureSquare = 0; ///< the square isn't `to` if a pawn was taken en passant
        int8_t castling = 0, enPassant = -1;    ///< their values before the move
        int halfMoves = 0, fullMoves = 1;       ///< their values before the move
        int8_t moved = 0;                       ///< the piece that moved; still the pawn if it was promoted
    };
    enum class Result { Playing, WhiteMates, BlackMates, Stalemate, FiftyMoves, Repetition, Material };

    VaelChessRules() { Reset(); }
    void Reset();

    /// Positions as text, in Forsyth-Edwards notation. `FromFen` returns false if the text isn't valid, and
    /// then changes nothing.
    bool FromFen(std::string_view fen);
    std::string ToFen() const;

    int At(int square) const { return board[size_t(square)]; }
    int Side() const { return side; } ///< the colour that moves next
    int KingSquare(int colour) const; ///< −1 without one
    bool InCheck(int colour) const;
    std::vector<Move> Legal(bool capturesOnly = false);
    /// Plays the legal move between two squares. A pawn that reaches the last rank becomes a queen. None if
    /// there is no such move.
    std::optional<Undo> Play(int from, int to);
    Result State();

    /// The opponent's choice. It looks `depth` half-moves ahead, and a little farther along captures. It
    /// changes the worth of each first move at random by up to `noise` hundredths of a pawn. None if there is
    /// no legal move.
    std::optional<Move> BestMove(SeededRandom& random, int depth, int noise);

private:
    enum Castling : int8_t { WhiteShort = 1, WhiteLong = 2, BlackShort = 4, BlackLong = 8, AllCastling = 15 };

    std::string Key() const; ///< positions with equal keys count as the same
    bool Attacked(int square, int by) const;
    std::vector<Move> Pseudo(bool capturesOnly) const;
    void AddPawnMoves(std::vector<Move>& moves, int from, bool capturesOnly) const;
    void AddSteps(std::vector<Move>& moves, int from, bool capturesOnly) const;
    void AddCastling(std::vector<Move>& moves, int from) const;
    Undo Make(Move move);
    void Unmake(const Undo& undo);
    void MoveRook(const Move& kingMove, bool back);
    bool TooLittle() const;

    int Evaluate() const; ///< the position's worth for the side that moves next, in hundredths of a pawn
    int Worth(const Move& move) const;
    void Order(std::vector<Move>& moves) const;
    int Search(int depth, int alpha, int beta);
    int Quiet(int alpha, int beta, int depth);

    std::array<int8_t, 64> board{};
    int side = White;
    int8_t castling = AllCastling, enPassant = -1; ///< `enPassant`: a square that a pawn just skipped, or −1
    int halfMoves = 0, fullMoves = 1; ///< half-moves since a pawn move or capture; the move's number
    std::vector<std::string> history; ///< the keys of the game's positions
};
