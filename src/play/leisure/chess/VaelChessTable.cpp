#include "play/leisure/chess/VaelChessTable.h"
#include "engine/core/Time.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/leisure/chess/ChessMessages.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "rules/numbers/LightBits.h"
#include "services/audio/VaelOneShot.h"
#include "world/VaelWorld.h"

#include <climits>

using Rules = VaelChessRules;

namespace {

// Metres, on the table's own axes. `Half` is half the board's width. Taken pieces stand in two rows, at x =
// ±`TakenAside` and `TakenTop` high. Each row begins `TakenFrom` from z = 0, and its pieces are `TakenApart`
// apart. They are drawn at `TakenSize` times their size.
constexpr float Half = 4 * VaelChessTable::Square;
constexpr float TakenAside = 0.383f, TakenTop = 0.76f, TakenFrom = 0.34f, TakenApart = 0.046f,
                TakenSize = 0.85f;
constexpr float Lift = 0.06f; // metres by which a moving piece rises
// Where the white player's eyes are, and the point at which they look
constexpr Vec3 EyesAt{0, 1.321f, 0.6f}, EyesOn{0, VaelChessTable::Top, 0.05f};

// Seconds. A moved piece slides for `MoveSeconds`. A taken piece waits for `TakeWait`, then slides for
// `TakeSeconds`; a castling rook waits for `RookWait`, then slides for `RookSeconds`. The computer takes at
// least `ThinkSeconds` for a move.
constexpr float MoveSeconds = 0.38f, TakeWait = 0.1f, TakeSeconds = 0.5f, RookWait = 0.15f,
                RookSeconds = 0.35f;
constexpr double ThinkSeconds = 0.9;
constexpr double TellEvery = 3; // seconds between messages with the game, even if nobody has moved

constexpr int Depth = 3, Noise = 18;          // of the computer's search: see `VaelChessRules::BestMove`
constexpr int AtStart[] = {0, 8, 2, 2, 2, 1}; // a player's pieces at the start, by kind; without the king

int KindOf(int code) { return std::abs(code); }
bool IsWhite(int code) { return code > 0; }

std::string TemplateName(int code) {
    constexpr const char* Kinds[] = {"", "pawn", "knight", "bishop", "rook", "queen", "king"};
    return std::string(IsWhite(code) ? "white " : "black ") + Kinds[KindOf(code)];
}

} // namespace

// Who plays

void VaelChessTable::OnStart() {
    SetUp();
    auto* lounge = Object().InParents<VaelGameLounge>();
    if (!lounge) return;
    for (int colour : {Rules::White, Rules::Black}) {
        if (VaelLoungeSpot* seat = Seat(colour)) seat->eyes = [this, colour] { return EyesOf(colour); };
    }
    lounge->Changed.Add(this, &VaelChessTable::SeatChanged);
    lounge->Greeted.Add(this, &VaelChessTable::Greet);
    if (VaelWorld* world = lounge->World()) {
        world->crew.On<ChessTold>().Add(this, &VaelChessTable::Hear);
        world->crew.On<ChessAsked>().Add(this, &VaelChessTable::HearAsked);
    }
}

VaelLoungeSpot* VaelChessTable::Seat(int colour) const {
    const auto* lounge = Object().InParents<VaelGameLounge>();
    using Kind = VaelLoungeSpot::Kind;
    return lounge ? lounge->SpotOf(colour == Rules::White ? Kind::ChessWhite : Kind::ChessBlack) : nullptr;
}

VaelLoungeSpot::Eyes VaelChessTable::EyesOf(int colour) const {
    Vec3 side(1, 1, float(colour));
    return {Object().ExactPosition() + DVec3(Object().VectorToWorld(EyesAt * side)),
            Look(Object().DirectionToWorld((EyesOn - EyesAt) * side), Object().UpAxis())};
}

VaelChessTable::Player VaelChessTable::Plays(int colour) const {
    const VaelLoungeSpot *seat = Seat(colour), *other = Seat(-colour);
    if (!seat || !other) return Player::Nobody;
    if (seat->Mine()) return Player::Local;
    if (seat->Crewmate()) return Player::Crewmate;
    if (!other->Mine()) return Player::Nobody;
    if (againstComputer) return Player::Computer;
    // A crewmate on this moon may want to play, so the computer doesn't take the free seat.
    const VaelCrewSession* crew = VaelCrewSession::Instance();
    bool friends = crew && std::ranges::any_of(crew->Crewmates(), [](auto& entry) {
                       return entry.second && entry.second->OnCrewVael();
                   });
    return friends ? Player::Nobody : Player::Computer;
}

int VaelChessTable::LocalColour() const {
    for (int colour : {Rules::White, Rules::Black}) {
        const VaelLoungeSpot* seat = Seat(colour);
        if (seat && seat->Mine()) return colour;
    }
    return 0;
}

Machine VaelChessTable::Crewmate(int colour) const {
    const VaelLoungeSpot* seat = Seat(colour);
    return seat ? seat->Crewmate() : Machine();
}

void VaelChessTable::Offer(Prompts& prompts) {
    using Kind = VaelLoungeSpot::Kind;
    if (const auto* lounge = Object().InParents<VaelGameLounge>())
        lounge->OfferNearer(prompts, Kind::ChessWhite, Kind::ChessBlack);
}

/// A player who sits down continues the game, or begins a new one if it is over. But if a crewmate sits
/// opposite, this computer asks them for their game. It does the same when a crewmate sits down while the
/// player is elsewhere, if it has seen no game here yet.
void VaelChessTable::SeatChanged(VaelLoungeSpot& spot) {
    if (&spot != Seat(Rules::White) && &spot != Seat(Rules::Black)) return;
    int colour = LocalColour();
    if (colour == 0 || spot.Mine()) againstComputer = false;
    if (spot.Mine()) nextWord = Time::Unscaled() + TellEvery; // until then a crewmate opposite has answered
    bool newcomer = spot.Crewmate() && colour == 0 && sequence == 0;
    if (!spot.Mine() && !newcomer) return;
    const auto* lounge = Object().InParents<VaelGameLounge>();
    if (newcomer || Plays(-colour) == Player::Crewmate)
        return lounge->World()->crew.Send(ChessAsked{uint8_t(lounge->Station())});
    if (!Playing()) NewGame();
    Tell(true); // crewmates' computers may still show another game
}

// The game

void VaelChessTable::NewGame() {
    rules.Reset();
    lastFrom = lastTo = -1;
    SetUp();
    CountAndTell();
    if (auto library = VaelOneShot::Library())
        VaelOneShot::Play(library->chessPlace, Object().ExactPosition() + DVec3(Object().UpAxis()), 0.6f,
                          0.8f, 8);
}

bool VaelChessTable::Play(int from, int to) {
    auto move = rules.Play(from, to);
    if (!move) return false;
    Show(*move);
    CountAndTell();
    Sound(move->captured != 0);
    return true;
}

std::vector<int> VaelChessTable::TargetsOf(int square) {
    std::vector<int> targets;
    for (const Rules::Move& move : rules.Legal()) {
        if (move.from == square) targets.push_back(move.to);
    }
    return targets;
}

void VaelChessTable::Sound(bool captured) const {
    auto library = VaelOneShot::Library();
    if (!library) return;
    DVec3 at = Object().ExactPosition() + DVec3(Object().UpAxis() * Top);
    VaelOneShot::Play(captured ? library->chessCapture : library->chessPlace, at, 0.75f,
                      random::Range(0.95f, 1.05f), 10);
    bool mate = result == Rules::Result::WhiteMates || result == Rules::Result::BlackMates;
    if (mate)
        VaelOneShot::Play(library->trickLanded, at, 0.7f, 1, 12);
    else if (Playing() && rules.InCheck(rules.Side()))
        VaelOneShot::Play(library->chessCheck, at, 0.6f, 1, 10);
}

// The computer opponent begins to think once no piece moves. If the game changes meanwhile, its answer is
// dropped.
void VaelChessTable::Think() {
    if (!Playing() || Sliding() || Plays(rules.Side()) != Player::Computer) return thinking.Reset();
    if (!thinking) {
        thinkingOf = sequence;
        moveAt = Time::Now() + ThinkSeconds;
        thinking = RunTask([game = rules, seed = random::Range(1, INT_MAX)]() mutable {
            SeededRandom numbers(seed);
            return game.BestMove(numbers, Depth, Noise);
        });
    }
    if (!thinking.Done() || Time::Now() < moveAt) return;
    auto move = std::exchange(thinking, {}).Result();
    if (move && thinkingOf == sequence) Play(move->from, move->to);
}

void VaelChessTable::Update() {
    MovePieces();
    int colour = LocalColour();
    if (colour == 0) return;
    againstComputer |= Plays(-colour) == Player::Computer;
    Think();
    // A move may have been lost with a connection, or ignored by a computer on which somebody else still had
    // the player's seat.
    if (Time::Unscaled() < nextWord) return;
    nextWord = Time::Unscaled() + TellEvery;
    Tell();
}

// With the crew

void VaelChessTable::CountAndTell() {
    bool anew = sequence >= ChessTold::LastMove;
    sequence = anew ? 0 : sequence + 1;
    Tell(anew);
}

void VaelChessTable::Tell(bool answer, Machine to) const {
    const auto* lounge = Object().InParents<VaelGameLounge>();
    if (!lounge || lounge->Station() < 0) return;
    ChessTold told{.station = uint8_t(lounge->Station()),
                   .sequence = sequence,
                   .position = rules.ToFen(),
                   .from = int8_t(lastFrom),
                   .to = int8_t(lastTo),
                   .answer = answer};
    if (to)
        lounge->World()->crew.SendTo(to, told);
    else
        lounge->World()->crew.Send(told);
}

/// Sends a newcomer the game, even if nobody sits at it, and a crewmate whose connection broke the moves that
/// they may have missed.
void VaelChessTable::Greet(Machine machine) {
    if (sequence > 0) Tell(false, machine);
}

void VaelChessTable::HearAsked(const ChessAsked& asked, const CrewSender& from) {
    const auto* lounge = Object().InParents<VaelGameLounge>();
    if (asked.station == lounge->Station() && LocalColour() != 0) Tell(true, from.machine);
}

/// Takes over a crewmate's game, unless it is older than the player's copy. One that is marked as an `answer`
/// always counts. While somebody sits at this table, only those who sit there are believed.
void VaelChessTable::Hear(const ChessTold& told, const CrewSender& from) {
    const auto* lounge = Object().InParents<VaelGameLounge>();
    if (told.station != lounge->Station()) return;
    // If both players have played on without a connection, their games may be equally old. The positions then
    // decide, so that the computers don't just exchange their games.
    if (!told.answer && std::pair(told.sequence, told.position) < std::pair(sequence, rules.ToFen())) return;
    bool atTable = from.machine == Crewmate(Rules::White) || from.machine == Crewmate(Rules::Black);
    bool free = Plays(Rules::White) == Player::Nobody && Plays(Rules::Black) == Player::Nobody;
    if (!atTable && !free) return;
    if (told.position != rules.ToFen() && !Follow(told)) {
        Rules theirs;
        if (!theirs.FromFen(told.position)) return;
        rules = std::move(theirs);
        lastFrom = told.from;
        lastTo = told.to;
        SetUp();
    }
    sequence = told.sequence;
}

/// Plays the crewmate's last move if it leads to their position. Returns false if it doesn't.
bool VaelChessTable::Follow(const ChessTold& told) {
    if (told.from < 0 || told.to < 0) return false;
    Rules next = rules;
    auto move = next.Play(told.from, told.to);
    if (!move || next.ToFen() != told.position) return false;
    rules = std::move(next);
    Show(*move);
    Sound(move->captured != 0);
    return true;
}

// The pieces

Vec3 VaelChessTable::PlaceOf(int square) {
    return {Half - (float(square % 8) + 0.5f) * Square, Top, Half - (float(square / 8) + 0.5f) * Square};
}

int VaelChessTable::SquareOn(const Camera::Ray& look) const {
    Vec3 way = Object().VectorToLocal(look.direction),
         from = Object().VectorToLocal(Vec3(look.origin - Object().ExactPosition()));
    if (std::abs(way.y) < 1e-4f || (Top - from.y) / way.y < 0) return -1;
    Vec3 at = from + way * ((Top - from.y) / way.y);
    int file = int(std::floor((Half - at.x) / Square)), rank = int(std::floor((Half - at.z) / Square));
    return file >= 0 && file < 8 && rank >= 0 && rank < 8 ? rank * 8 + file : -1;
}

bool VaelChessTable::Sliding() const {
    return std::ranges::any_of(pieces, [](const Piece& piece) { return piece.length > 0; });
}

void VaelChessTable::SetUp() {
    for (Piece& piece : pieces) {
        if (piece.object) {
            piece.object->SetActive(false);
            spare.push_back(piece.object);
        }
    }
    pieces.clear();
    int missing[13];
    for (int code = -6; code <= 6; code++) missing[code + 6] = KindOf(code) < 6 ? AtStart[KindOf(code)] : 0;
    for (int square = 0; square < 64; square++) {
        int code = rules.At(square);
        if (code == 0) continue;
        Add(code, square, PlaceOf(square));
        missing[code + 6]--;
    }
    for (int code = -6; code <= 6; code++) {
        for (; missing[code + 6] > 0; missing[code + 6]--) Add(code, -1, BesideBoard(code));
    }
    result = rules.State();
}

VaelChessTable::Piece& VaelChessTable::Add(int code, int square, Vec3 place) {
    Ref<SceneObject> object;
    if (spare.empty()) {
        object = SceneObject::Create("Chess piece", &Object());
        MeshRenderer& renderer = object->Add<MeshRenderer>();
        // With shadows, the lamps' shadow maps would be drawn anew for each move. The sun doesn't reach into
        // the hall.
        renderer.options = {.castShadows = CastShadows::Off, .lightMask = light_bit::Indoors};
    } else {
        object = spare.back();
        spare.pop_back();
    }
    Piece& piece = pieces.emplace_back(Piece{.object = object, .square = square, .to = place});
    if (!object) return piece;
    object->SetActive(true);
    object->SetLocalPose(place, AxisTurn(Up, IsWhite(code) ? 180 : 0), Vec3(square < 0 ? TakenSize : 1));
    BecomeCode(piece, code);
    return piece;
}

void VaelChessTable::BecomeCode(Piece& piece, int code) const {
    piece.code = code;
    const SceneObject* model = pieceTemplates ? pieceTemplates->Find(TemplateName(code)) : nullptr;
    const auto* from = model ? model->Get<MeshRenderer>() : nullptr;
    auto* to = piece.object ? piece.object->Get<MeshRenderer>() : nullptr;
    if (from && to) {
        to->mesh = from->mesh;
        to->materials = from->materials;
    }
}

VaelChessTable::Piece* VaelChessTable::On(int square) {
    auto found = std::ranges::find(pieces, square, &Piece::square);
    return found == pieces.end() ? nullptr : &*found;
}

/// Taken white pieces stand on one side of the board, beginning near the black player; black ones on the
/// other, beginning near the white player.
Vec3 VaelChessTable::BesideBoard(int code) const {
    auto taken = std::ranges::count_if(
        pieces, [&](const Piece& piece) { return piece.square < 0 && IsWhite(piece.code) == IsWhite(code); });
    float side = IsWhite(code) ? 1 : -1;
    return {side * TakenAside, TakenTop, side * (float(taken) * TakenApart - TakenFrom)};
}

void VaelChessTable::Show(const Rules::Undo& move) {
    lastFrom = move.move.from;
    lastTo = move.move.to;
    result = rules.State();
    if (Piece* taken = move.captured ? On(move.captureSquare) : nullptr) {
        Vec3 place = BesideBoard(taken->code);
        taken->square = -1;
        Slide(*taken, place, TakeWait, TakeSeconds);
    }
    Piece* moved = On(lastFrom);
    if (!moved) return;
    moved->square = lastTo;
    Slide(*moved, PlaceOf(lastTo), 0, MoveSeconds);
    int files = lastTo - lastFrom;
    if (KindOf(move.moved) != Rules::King || std::abs(files) != 2) return;
    Piece* rook = On(lastFrom + (files > 0 ? 3 : -4));
    if (!rook) return;
    rook->square = lastFrom + files / 2;
    Slide(*rook, PlaceOf(rook->square), RookWait, RookSeconds);
}

void VaelChessTable::Slide(Piece& piece, Vec3 to, float wait, float length) const {
    piece.from = piece.object ? piece.object->LocalPosition() : piece.to;
    piece.to = to;
    piece.start = Time::Now() + double(wait);
    piece.length = length;
}

void VaelChessTable::MovePieces() {
    for (Piece& piece : pieces) {
        if (piece.length <= 0 || !piece.object) continue;
        float share = Clamp01(float(Time::Now() - piece.start) / piece.length);
        float way = Smoothstep(share);
        piece.object->SetLocalPosition(
            DVec3(Lerp(piece.from, piece.to, way) + Up * (Lift * std::sin(Pi * share))));
        if (piece.square < 0) piece.object->SetLocalScale(Vec3(Lerp(1.0f, TakenSize, way)));
        if (share < 1) continue;
        piece.length = 0;
        if (piece.square >= 0 && rules.At(piece.square) != piece.code) // a pawn has become another piece
            BecomeCode(piece, rules.At(piece.square));
    }
}
