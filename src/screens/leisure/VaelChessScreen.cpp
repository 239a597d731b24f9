#include "screens/leisure/VaelChessScreen.h"
#include "engine/core/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "services/audio/VaelOneShot.h"
#include "services/crew/VaelLobby.h"
#include "services/input/VaelTouchPointer.h"
#include "services/text/VaelLoc.h"

using Chess = VaelChessRules;
using Kit = VaelWorkshopKit;
using Pad = VaelInput::PadButton;

namespace {

constexpr VaelInput::Binding NewGameKey(Key::R, Pad::X, "R");

// Positions and sizes on the stage
constexpr Rect Plate{580, 28, 760, 134};
constexpr Vec2 SideSize{348, 52};

constexpr Colour WhitePiece = Colour::Bytes(242, 237, 228), BlackPiece = Colour::Bytes(16, 18, 22);
constexpr Colour Hover{1, 1, 1, 0.22f}, PadHover{1, 0.85f, 0.2f, 0.55f}, Selection{1, 0.55f, 0.15f, 0.55f},
    Target{0.3f, 0.9f, 1, 0.6f}, LastMove{0.3f, 0.85f, 1, 0.2f}, Check{1, 0.3f, 0.2f, 0.5f};
constexpr float DotSize = 0.34f, CaptureSize = 0.9f;         // shares of a square
constexpr float FirstMark = 0.0018f, BetweenMarks = 0.0002f; // metres above the board, and above each other

const std::shared_ptr<Mesh>& SquareMark() {
    static const auto mesh = std::make_shared<Mesh>(
        "Chess square",
        MeshData{.positions = {{-0.5f, 0, -0.5f}, {-0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}, {0.5f, 0, -0.5f}},
                 .normals = std::vector<Vec3>(4, Up),
                 .indices = {0, 1, 2, 0, 2, 3}});
    return mesh;
}

const std::shared_ptr<Mesh>& DotMark() {
    static const auto mesh = [] {
        constexpr uint32_t Corners = 24;
        MeshData data{.positions = {Vec3(0)}};
        for (uint32_t i = 0; i < Corners; i++) {
            float angle = 2 * Pi * float(i) / Corners;
            data.positions.push_back(Vec3(std::cos(angle), 0, std::sin(angle)) * 0.5f);
            data.indices.insert(data.indices.end(), {0, 1 + (i + 1) % Corners, 1 + i});
        }
        data.normals.assign(data.positions.size(), Up);
        return std::make_shared<Mesh>("Chess dot", std::move(data));
    }();
    return mesh;
}

} // namespace

VaelChessScreen::VaelChessScreen() {
    shade = 0;
    talk = Vec2(56, 990);
}

void VaelChessScreen::OnStart() {
    if (auto* player = Object().Get<VaelLoungePlayer>()) player->AtTable.Add(this, &VaelChessScreen::Sit);
}

void VaelChessScreen::Sit(VaelLoungeSpot& spot) {
    if (!spot.Seated() || !spot.lounge) return;
    table = spot.lounge->Object().InChildren<VaelChessTable>();
    Deselect();
    padPointer = engine::Canvas::ScreenSize() / 2.0f;
    if (table) Open();
}

void VaelChessScreen::OnClosed() {
    if (auto* player = Object().Get<VaelLoungePlayer>()) player->Leave();
}

// The plate

VaelChessScreen::Side VaelChessScreen::AddSide(Kit& kit, Element& plate, std::string_view name, float x,
                                               bool right) {
    Side side;
    side.plate = kit.Label(plate, x, 22, SideSize.x, SideSize.y);
    float chip = right ? 306.0f : 14.0f;
    kit.Chip(plate, x + chip, 34, 28, 28).SetColour(Kit::Soft());
    side.colour = kit.Chip(plate, x + chip + 3, 37, 22, 22);
    side.name = kit.Head(plate, name, x + (right ? 16 : 54), 22, 278, SideSize.y, 24, Kit::Cream(),
                         right ? AlignX::Right : AlignX::Left, AlignY::Middle);
    return side;
}

void VaelChessScreen::Build() {
    Kit kit;
    Element& plate = kit.Plate(Stage(), "Chess", Plate.x, Plate.y, Plate.width, Plate.height);
    you = AddSide(kit, plate, VaelLoc::T("YOU"), 24, false);
    opponent = AddSide(kit, plate, "", 388, true);
    status = kit.Head(plate, "", 24, 92, 712, 0, 28, Kit::Cream(), AlignX::Centre);
    kit.KeyRow(Stage(), [this] { return Keys(); });
}

Kit::Hints VaelChessScreen::Keys() {
    Kit::Hints hints;
    if (Application::Mobile()) return {{{std::string(VaelLoc::T("TAP"))}, VaelLoc::T("Select / Move")}};
    bool over = table && !table->Playing();
    if (!over && VaelInput::PadInHand())
        hints.push_back({{VaelInput::P(Pad::LS), VaelInput::P(Pad::A)}, VaelLoc::T("Move a piece")});
    else if (!over)
        hints.push_back({{"LMB"}, VaelLoc::T("Move a piece")});
    if (MayRestart()) hints.push_back({{NewGameKey.Label()}, VaelLoc::T("New game")});
    hints.push_back({{VaelInput::Interact.Label()}, VaelLoc::T("Stand up")});
    return hints;
}

bool VaelChessScreen::MayRestart() const {
    return table &&
           (!table->Playing() || table->Plays(-table->LocalColour()) == VaelChessTable::Player::Computer);
}

std::string VaelChessScreen::Opponent() const {
    using Player = VaelChessTable::Player;
    switch (int colour = -table->LocalColour(); table->Plays(colour)) {
    case Player::Computer:
        return std::string(VaelLoc::T("The computer"));
    case Player::Crewmate:
        return VaelLobby::PlayerName(table->Crewmate(colour).netId);
    default:
        return std::string(VaelLoc::T("Empty"));
    }
}

VaelChessScreen::Status VaelChessScreen::Now() const {
    using Player = VaelChessTable::Player;
    int own = table->LocalColour();
    Player other = table->Plays(-own);
    auto say = [](std::string_view text, const Colour& colour, int marked = 0) {
        return Status{std::string(text), colour, marked};
    };
    switch (table->Result()) {
    case Chess::Result::WhiteMates:
    case Chess::Result::BlackMates:
        if ((table->Result() == Chess::Result::WhiteMates) == (own == Chess::White))
            return say(VaelLoc::T("Checkmate! You win"), Kit::Green(), 1);
        return say(VaelLoc::F("Checkmate. {0} wins", Opponent()), Kit::Red(), -1);
    case Chess::Result::Stalemate:
        return say(VaelLoc::T("Stalemate: a draw"), Kit::Soft());
    case Chess::Result::FiftyMoves:
        return say(VaelLoc::T("Fifty moves without a capture: a draw"), Kit::Soft());
    case Chess::Result::Repetition:
        return say(VaelLoc::T("The same position three times: a draw"), Kit::Soft());
    case Chess::Result::Material:
        return say(VaelLoc::T("Neither side can mate: a draw"), Kit::Soft());
    case Chess::Result::Playing:
        break;
    }
    if (table->Game().Side() == own)
        return table->Game().InCheck(own) ? say(VaelLoc::T("Check! Your move"), Kit::Red(), 1)
                                          : say(VaelLoc::T("Your move"), Kit::Cream(), 1);
    if (other == Player::Computer) return say(VaelLoc::T("The computer is thinking…"), Kit::Soft(), -1);
    if (other == Player::Crewmate) return say(VaelLoc::F("{0} to move", Opponent()), Kit::Soft(), -1);
    return say(VaelLoc::T("Waiting for a crewmate to sit opposite"), Kit::Soft());
}

void VaelChessScreen::Refresh() {
    if (!table || !status) return;
    Status now = Now();
    Kit::FitHead(status, now.text, 28, 17, 92);
    status->SetColour(now.colour);
    Kit::MarkLabel(you.plate, you.name, now.marked > 0, false);
    Kit::MarkLabel(opponent.plate, opponent.name, now.marked < 0, false);
    opponent.name->SetText(Opponent());
    bool white = table->LocalColour() == Chess::White;
    you.colour->SetColour(white ? WhitePiece : BlackPiece);
    opponent.colour->SetColour(white ? BlackPiece : WhitePiece);
}

// The pointer

void VaelChessScreen::ReadKeys() {
    const Camera* eyes = Camera::Main();
    if (NewGameKey.Pressed() && MayRestart()) {
        Deselect();
        return table->NewGame();
    }
    if (!eyes) return;
    Vec2 pointer = Input::Mouse().position;
    bool clicked = Input::Mouse().left.Pressed();
    if (VaelTouchPointer::Touching()) {
        pointer = VaelTouchPointer::Position();
        clicked = VaelTouchPointer::Down();
    } else if (VaelInput::PadInHand()) {
        // Keeps the pointer on the board: nothing would show it anywhere else.
        Vec2 screen = engine::Canvas::ScreenSize(), before = padPointer;
        Vec2 moved = VaelInput::MovePointer(before, {0, 0, screen.x, screen.y});
        // The pointer slides along the edges, even at the sides, which lean inwards in the player's view.
        float lean = std::abs(moved.y - before.y) / 2;
        Vec2 inwards(before.x + (before.x < screen.x / 2 ? lean : -lean), moved.y);
        for (Vec2 to : {moved, Vec2(before.x, moved.y), inwards, Vec2(moved.x, before.y)}) {
            if (table->SquareOn(eyes->RayThroughPixel(to)) < 0) continue;
            padPointer = to;
            break;
        }
        // After a change of the window's size, the pointer may be beside the board.
        if (table->SquareOn(eyes->RayThroughPixel(padPointer)) < 0) padPointer = screen / 2.0f;
        StepByCross(*eyes);
        pointer = padPointer;
        clicked = VaelInput::Pressed(Pad::A);
    }
    hovered = table->SquareOn(eyes->RayThroughPixel(pointer));
    bool mine = table->Playing() && table->Game().Side() == table->LocalColour() && !table->Sliding();
    if (!mine) return Deselect();
    if (clicked) Click(hovered);
}

/// Moves the pointer with the D-pad to the middle of the next square. Up leads away from the player.
void VaelChessScreen::StepByCross(const Camera& eyes) {
    auto way = [](Pad more, Pad less) {
        return int(VaelInput::Pressed(more)) - int(VaelInput::Pressed(less));
    };
    int files = way(Pad::Right, Pad::Left), ranks = way(Pad::Up, Pad::Down), own = table->LocalColour();
    int from = table->SquareOn(eyes.RayThroughPixel(padPointer));
    if (from < 0 || (files == 0 && ranks == 0)) return;
    int file = Clamp(from % 8 + own * files, 0, 7), rank = Clamp(from / 8 + own * ranks, 0, 7);
    Vec3 place = VaelChessTable::PlaceOf(rank * 8 + file);
    padPointer = Vec2(eyes.WorldToScreen(table->Object().PointToWorld(DVec3(place))));
}

void VaelChessScreen::Click(int square) {
    bool moves = std::ranges::count(targets, square) > 0;
    int from = selected;
    Deselect();
    if (moves) {
        table->Play(from, square);
        return Refresh();
    }
    if (square < 0 || table->Game().At(square) * table->LocalColour() <= 0) return;
    selected = square;
    targets = table->TargetsOf(square);
    if (auto library = VaelOneShot::Library()) VaelOneShot::Play(library->chessPlace, {}, 0.25f, 1.6f, 30);
}

// Marks on the squares

void VaelChessScreen::Mark(int square, const Colour& colour, float size, bool dot) {
    if (square < 0) return;
    if (!light) light = std::make_shared<Material>("Vael/BuildMark");
    Vec3 place = VaelChessTable::PlaceOf(square) + Up * (FirstMark + BetweenMarks * float(marks++));
    const SceneObject::WorldPose& pose = table->Object().World();
    DMat4 at(Compose(Vec3(0), pose.rotation, Vec3(VaelChessTable::Square * size)));
    at[3] = DVec4(pose.position + DVec3(pose.basis * place), 1);
    ShaderValues values;
    values.Set("_BaseColor", colour);
    DrawMesh(dot ? DotMark() : SquareMark(), 0, light, at,
             {.castShadows = CastShadows::Off, .receiveShadows = false}, &values);
}

void VaelChessScreen::ShowMarks() {
    if (!IsOpen() || !Lasts()) return;
    marks = 0;
    const Chess& game = table->Game();
    Mark(table->LastFrom(), LastMove);
    Mark(table->LastTo(), LastMove);
    if (table->Playing() && game.InCheck(game.Side())) Mark(game.KingSquare(game.Side()), Check);
    Mark(selected, Selection);
    for (int target : targets) {
        bool captures = game.At(target) != 0;
        Mark(target, Target, captures ? CaptureSize : DotSize, !captures);
    }
    Mark(hovered, VaelInput::PadInHand() ? PadHover : Hover); // gamepads have no other pointer
}
