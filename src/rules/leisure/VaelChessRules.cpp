#include "rules/leisure/VaelChessRules.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <utility>

namespace {

constexpr const char* Start = "rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - 0 1";
constexpr std::string_view Letters = " pnbrqk", CastlingLetters = "KQkq";
constexpr int WhiteKing = 4, BlackKing = 60; // where they start

constexpr int KnightSteps[] = {-17, -15, -10, -6, 6, 10, 15, 17}, KingSteps[] = {-9, -8, -7, -1, 1, 7, 8, 9},
              Diagonals[] = {-9, -7, 7, 9}, Straights[] = {-8, -1, 1, 8};

// In hundredths of a pawn: the worth of each `Kind` of piece, and what the square on which it stands adds to
// that. The tables of squares begin with a1 for white, and with a8 for black.
constexpr int Value[] = {0, 100, 320, 330, 500, 900, 0};
constexpr int SeventhRank = 10; // added for a rook on the seventh rank, counted from its owner's side
constexpr int PawnTable[] = {0,  0,  0,   0,  0,  0,   0,  0,  5,  10, 10, -20, -20, 10, 10, 5,
                             5,  -5, -10, 0,  0,  -10, -5, 5,  0,  0,  0,  20,  20,  0,  0,  0,
                             5,  5,  10,  25, 25, 10,  5,  5,  10, 10, 20, 30,  30,  20, 10, 10,
                             50, 50, 50,  50, 50, 50,  50, 50, 0,  0,  0,  0,   0,   0,  0,  0};
constexpr int KnightTable[] = {
    -50, -40, -30, -30, -30, -30, -40, -50, -40, -20, 0,   5,   5,   0,   -20, -40, -30, 5,   10,  15, 15, 10,
    5,   -30, -30, 0,   15,  20,  20,  15,  0,   -30, -30, 5,   15,  20,  20,  15,  5,   -30, -30, 0,  10, 15,
    15,  10,  0,   -30, -40, -20, 0,   0,   0,   0,   -20, -40, -50, -40, -30, -30, -30, -30, -40, -50};
constexpr int BishopTable[] = {
    -20, -10, -10, -10, -10, -10, -10, -20, -10, 5,   0,   0,   0,   0,   5,   -10, -10, 10,  10,  10, 10, 10,
    10,  -10, -10, 0,   10,  10,  10,  10,  0,   -10, -10, 5,   5,   10,  10,  5,   5,   -10, -10, 0,  5,  10,
    10,  5,   0,   -10, -10, 0,   0,   0,   0,   0,   0,   -10, -20, -10, -10, -10, -10, -10, -10, -20};
constexpr int KingTable[] = {20,  30,  10,  0,   0,   10,  30,  20,  20,  20,  0,   0,   0,   0,   20,  20,
                             -10, -20, -20, -20, -20, -20, -20, -10, -20, -30, -30, -40, -40, -30, -30, -20,
                             -30, -40, -40, -50, -50, -40, -40, -30, -30, -40, -40, -50, -50, -40, -40, -30,
                             -30, -40, -40, -50, -50, -40, -40, -30, -30, -40, -40, -50, -50, -40, -40, -30};

// For the search. No position is worth more than `Beyond`; `PromotionFirst` lets promotions be tried early.
constexpr int QuietDepth = 4, Mate = 100'000, Beyond = 1'000'000, PromotionFirst = 800;

int FileOf(int square) { return square & 7; }
bool OnBoard(int square) { return square >= 0 && square < 64; }
int KindOf(int piece) { return std::abs(piece); }
int ColourOf(int piece) { return piece > 0 ? 1 : piece < 0 ? -1 : 0; }

/// Whether a step ends on the board without wrapping round its edge.
bool Steps(int from, int to, int widest) {
    return OnBoard(to) && std::abs(FileOf(to) - FileOf(from)) <= widest;
}

std::span<const int> WaysOf(int kind) {
    if (kind == VaelChessRules::Bishop) return Diagonals;
    if (kind == VaelChessRules::Rook) return Straights;
    return KingSteps; // all eight directions, for queens and kings
}

std::string NameOf(int square) { return {char('a' + FileOf(square)), char('1' + square / 8)}; }

/// The `Castling` rights that end with a move from or to a square.
int CastlingLost(int square) {
    switch (square) {
    case 0:
        return 2;
    case WhiteKing:
        return 1 | 2;
    case 7:
        return 1;
    case 56:
        return 8;
    case BlackKing:
        return 4 | 8;
    case 63:
        return 4;
    default:
        return 0;
    }
}

int PlaceWorth(int piece, int square) {
    int own = piece > 0 ? square : square ^ 56;
    switch (KindOf(piece)) {
    case VaelChessRules::Pawn:
        return PawnTable[own];
    case VaelChessRules::Knight:
        return KnightTable[own];
    case VaelChessRules::Bishop:
        return BishopTable[own];
    case VaelChessRules::Rook:
        return own / 8 == 6 ? SeventhRank : 0;
    case VaelChessRules::King:
        return KingTable[own];
    default:
        return 0;
    }
}

std::vector<std::string_view> Fields(std::string_view text) {
    std::vector<std::string_view> fields;
    while (!text.empty()) {
        size_t end = std::min(text.find(' '), text.size());
        if (end > 0) fields.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return fields;
}

int CountIn(const std::vector<std::string_view>& fields, size_t at, int otherwise) {
    int value = otherwise;
    if (at < fields.size()) std::from_chars(fields[at].data(), fields[at].data() + fields[at].size(), value);
    return std::max(value, otherwise);
}

} // namespace

void VaelChessRules::Reset() { FromFen(Start); }

// Positions as text

bool VaelChessRules::FromFen(std::string_view fen) {
    std::vector<std::string_view> fields = Fields(fen);
    if (fields.size() < 4) return false;
    std::array<int8_t, 64> read{};
    int file = 0, rank = 7, kings = 0;
    for (char c : fields[0]) {
        size_t kind = Letters.find(char(c | 32));
        if (c == '/') {
            if (--rank < 0) return false;
            file = 0;
        } else if (c >= '0' && c <= '9') {
            file += c - '0';
        } else if (kind != std::string_view::npos && kind > 0 && file < 8) {
            read[size_t(rank * 8 + file++)] = int8_t(c & 32 ? -int(kind) : int(kind));
            kings += kind == King;
        } else {
            return false;
        }
    }
    if (kings != 2) return false;

    board = read;
    side = fields[1] == "b" ? Black : White;
    castling = 0;
    for (size_t i = 0; i < CastlingLetters.size(); i++)
        castling |= int8_t(fields[2].find(CastlingLetters[i]) != std::string_view::npos ? 1 << i : 0);
    int passed = fields[3].size() == 2 ? (fields[3][1] - '1') * 8 + fields[3][0] - 'a' : -1;
    enPassant = int8_t(OnBoard(passed) ? passed : -1);
    halfMoves = CountIn(fields, 4, 0);
    fullMoves = CountIn(fields, 5, 1);
    history = {Key()};
    return true;
}

std::string VaelChessRules::ToFen() const {
    return Key() + " " + std::to_string(halfMoves) + " " + std::to_string(fullMoves);
}

std::string VaelChessRules::Key() const {
    std::string text;
    for (int rank = 7; rank >= 0; rank--) {
        int empty = 0;
        for (int file = 0; file < 8; file++) {
            int piece = At(rank * 8 + file);
            if (piece == 0) {
                empty++;
                continue;
            }
            if (empty > 0) text += char('0' + std::exchange(empty, 0));
            text += char(Letters[size_t(KindOf(piece))] - (piece > 0 ? 32 : 0));
        }
        if (empty > 0) text += char('0' + empty);
        if (rank > 0) text += '/';
    }
    text += side == White ? " w " : " b ";
    for (size_t i = 0; i < CastlingLetters.size(); i++) {
        if (castling & 1 << i) text += CastlingLetters[i];
    }
    if (castling == 0) text += '-';
    return text + " " + (enPassant < 0 ? "-" : NameOf(enPassant));
}

// Attacks

int VaelChessRules::KingSquare(int colour) const {
    auto found = std::ranges::find(board, int8_t(colour * King));
    return found == board.end() ? -1 : int(found - board.begin());
}

bool VaelChessRules::InCheck(int colour) const {
    int king = KingSquare(colour);
    return king >= 0 && Attacked(king, -colour);
}

bool VaelChessRules::Attacked(int square, int by) const {
    auto stands = [&](int step, int widest, int kind) {
        return Steps(square, square + step, widest) && At(square + step) == by * kind;
    };
    if (stands(by * -8 - 1, 1, Pawn) || stands(by * -8 + 1, 1, Pawn)) return true;
    if (std::ranges::any_of(KnightSteps, [&](int step) { return stands(step, 2, Knight); })) return true;
    if (std::ranges::any_of(KingSteps, [&](int step) { return stands(step, 1, King); })) return true;
    auto sees = [&](std::span<const int> ways, int kind) {
        for (int way : ways) {
            int from = square, to = from + way;
            while (Steps(from, to, 1) && At(to) == 0) {
                from = to;
                to += way;
            }
            if (Steps(from, to, 1) && (At(to) == by * kind || At(to) == by * Queen)) return true;
        }
        return false;
    };
    return sees(Diagonals, Bishop) || sees(Straights, Rook);
}

// Moves, and how a game ends

std::vector<VaelChessRules::Move> VaelChessRules::Pseudo(bool capturesOnly) const {
    std::vector<Move> moves;
    moves.reserve(48);
    for (int from = 0; from < 64; from++) {
        if (ColourOf(At(from)) != side) continue;
        if (KindOf(At(from)) == Pawn)
            AddPawnMoves(moves, from, capturesOnly);
        else
            AddSteps(moves, from, capturesOnly);
        if (KindOf(At(from)) == King && !capturesOnly) AddCastling(moves, from);
    }
    return moves;
}

void VaelChessRules::AddPawnMoves(std::vector<Move>& moves, int from, bool capturesOnly) const {
    int ahead = from + 8 * side, rank = from / 8;
    if (!OnBoard(ahead)) return;
    int8_t becomes = ahead / 8 == (side == White ? 7 : 0) ? Queen : 0;
    auto add = [&](int to, int8_t promotion) { moves.push_back({int8_t(from), int8_t(to), promotion}); };
    if (!capturesOnly && At(ahead) == 0) {
        add(ahead, becomes);
        int far = ahead + 8 * side;
        if (rank == (side == White ? 1 : 6) && At(far) == 0) add(far, 0);
    }
    for (int aside : {-1, 1}) {
        int to = ahead + aside;
        if (!Steps(ahead, to, 1)) continue;
        if (ColourOf(At(to)) == -side)
            add(to, becomes);
        else if (to == enPassant)
            add(to, 0);
    }
}

void VaelChessRules::AddSteps(std::vector<Move>& moves, int from, bool capturesOnly) const {
    int kind = KindOf(At(from)), widest = kind == Knight ? 2 : 1;
    bool slides = kind != Knight && kind != King;
    for (int way : kind == Knight ? std::span<const int>(KnightSteps) : WaysOf(kind)) {
        for (int last = from, to = from + way; Steps(last, to, widest); last = to, to += way) {
            int there = At(to);
            bool allowed = there == 0 ? !capturesOnly : ColourOf(there) == -side;
            if (allowed) moves.push_back({int8_t(from), int8_t(to), 0});
            if (there != 0 || !slides) break;
        }
    }
}

void VaelChessRules::AddCastling(std::vector<Move>& moves, int from) const {
    if (from != (side == White ? WhiteKing : BlackKing) || Attacked(from, -side)) return;
    auto free = [&](int square) { return At(square) == 0; };
    auto safe = [&](int square) { return !Attacked(square, -side); };
    int toShort = side == White ? WhiteShort : BlackShort, toLong = side == White ? WhiteLong : BlackLong;
    if ((castling & toShort) && free(from + 1) && free(from + 2) && At(from + 3) == side * Rook &&
        safe(from + 1) && safe(from + 2))
        moves.push_back({int8_t(from), int8_t(from + 2), 0});
    if ((castling & toLong) && free(from - 1) && free(from - 2) && free(from - 3) &&
        At(from - 4) == side * Rook && safe(from - 1) && safe(from - 2))
        moves.push_back({int8_t(from), int8_t(from - 2), 0});
}

std::vector<VaelChessRules::Move> VaelChessRules::Legal(bool capturesOnly) {
    std::vector<Move> moves = Pseudo(capturesOnly);
    std::erase_if(moves, [&](const Move& move) {
        Undo undo = Make(move);
        bool exposed = InCheck(-side);
        Unmake(undo);
        return exposed;
    });
    return moves;
}

VaelChessRules::Undo VaelChessRules::Make(Move move) {
    int8_t moved = board[size_t(move.from)];
    Undo undo{move, board[size_t(move.to)], move.to, castling, enPassant, halfMoves, fullMoves, moved};
    if (KindOf(moved) == Pawn && move.to == enPassant && undo.captured == 0) {
        undo.captureSquare = int8_t(move.to - 8 * side);
        undo.captured = std::exchange(board[size_t(undo.captureSquare)], int8_t(0));
    }
    board[size_t(move.to)] = move.promotion ? int8_t(side * move.promotion) : moved;
    board[size_t(move.from)] = 0;
    if (KindOf(moved) == King) MoveRook(move, false);
    bool far = KindOf(moved) == Pawn && std::abs(move.to - move.from) == 16;
    enPassant = int8_t(far ? (move.from + move.to) / 2 : -1);
    castling = int8_t(castling & ~(CastlingLost(move.from) | CastlingLost(move.to)));
    halfMoves = KindOf(moved) == Pawn || undo.captured ? 0 : halfMoves + 1;
    fullMoves += side == Black;
    side = -side;
    return undo;
}

void VaelChessRules::Unmake(const Undo& undo) {
    side = -side;
    if (KindOf(undo.moved) == King) MoveRook(undo.move, true);
    board[size_t(undo.move.from)] = undo.moved;
    board[size_t(undo.move.to)] = 0;
    board[size_t(undo.captureSquare)] = undo.captured;
    castling = undo.castling;
    enPassant = undo.enPassant;
    halfMoves = undo.halfMoves;
    fullMoves = undo.fullMoves;
}

/// A king that moves two files takes a rook along.
void VaelChessRules::MoveRook(const Move& kingMove, bool back) {
    int files = kingMove.to - kingMove.from;
    if (std::abs(files) != 2) return;
    int corner = kingMove.from + (files > 0 ? 3 : -4), beside = kingMove.from + files / 2;
    if (back) std::swap(corner, beside);
    board[size_t(beside)] = std::exchange(board[size_t(corner)], int8_t(0));
}

std::optional<VaelChessRules::Undo> VaelChessRules::Play(int from, int to) {
    for (const Move& move : Legal()) {
        if (!move.Is(from, to)) continue;
        Undo undo = Make(move);
        history.push_back(Key());
        return undo;
    }
    return {};
}

VaelChessRules::Result VaelChessRules::State() {
    if (Legal().empty())
        return !InCheck(side) ? Result::Stalemate : side == Black ? Result::WhiteMates : Result::BlackMates;
    if (halfMoves > 99) return Result::FiftyMoves;
    if (std::ranges::count(history, history.back()) >= 3) return Result::Repetition;
    return TooLittle() ? Result::Material : Result::Playing;
}

/// Whether too few pieces are left to mate: besides the kings, one knight or bishop at most.
bool VaelChessRules::TooLittle() const {
    int minor = 0;
    for (int piece : board) {
        int kind = KindOf(piece);
        if (kind == Pawn || kind == Rook || kind == Queen) return false;
        minor += kind == Knight || kind == Bishop;
    }
    return minor <= 1;
}

// The opponent

int VaelChessRules::Evaluate() const {
    int sum = 0;
    for (int square = 0; square < 64; square++) {
        int piece = At(square);
        if (piece != 0) sum += ColourOf(piece) * (Value[KindOf(piece)] + PlaceWorth(piece, square));
    }
    return sum * side;
}

int VaelChessRules::Worth(const Move& move) const {
    int taken = KindOf(At(move.to));
    return (taken ? Value[taken] * 10 - Value[KindOf(At(move.from))] : 0) +
           (move.promotion ? PromotionFirst : 0);
}

void VaelChessRules::Order(std::vector<Move>& moves) const {
    std::ranges::stable_sort(moves, std::greater(), [this](const Move& move) { return Worth(move); });
}

int VaelChessRules::Search(int depth, int alpha, int beta) {
    if (depth < 1) return Quiet(alpha, beta, QuietDepth);
    std::vector<Move> moves = Legal();
    if (moves.empty()) return InCheck(side) ? -(Mate + depth) : 0; // a nearer mate is worth more
    Order(moves);
    for (const Move& move : moves) {
        Undo undo = Make(move);
        int score = -Search(depth - 1, -beta, -alpha);
        Unmake(undo);
        alpha = std::max(alpha, score);
        if (score >= beta) return beta;
    }
    return alpha;
}

/// Searches on while pieces are taken, for up to `QuietDepth` half-moves, so that an exchange isn't judged
/// halfway.
int VaelChessRules::Quiet(int alpha, int beta, int depth) {
    int stand = Evaluate();
    if (depth <= 0 || stand >= beta) return stand;
    alpha = std::max(alpha, stand);
    std::vector<Move> moves = Legal(true);
    Order(moves);
    for (const Move& move : moves) {
        Undo undo = Make(move);
        int score = -Quiet(-beta, -alpha, depth - 1);
        Unmake(undo);
        alpha = std::max(alpha, score);
        if (score >= beta) return beta;
    }
    return alpha;
}

std::optional<VaelChessRules::Move> VaelChessRules::BestMove(SeededRandom& random, int depth, int noise) {
    std::vector<Move> moves = Legal();
    Order(moves);
    std::optional<Move> best;
    int bestScore = 0;
    for (const Move& move : moves) {
        Undo undo = Make(move);
        int score = -Search(depth - 1, -Beyond, Beyond) + random.Next(-noise, noise + 1);
        Unmake(undo);
        if (best && score <= bestScore) continue;
        best = move;
        bestScore = score;
    }
    return best;
}
