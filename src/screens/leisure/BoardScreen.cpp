// The tray and its keys, and the camera. What the pointer does is in BoardScreenPen.cpp.
#include "screens/leisure/BoardScreen.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/leisure/BoardScreenIcons.h"
#include "services/input/VaelTouchPointer.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/leisure/WorldBoards.h"
#include "world/save/WorldProgress.h"

using Kit = VaelWorkshopKit;
using Pad = VaelInput::PadButton;

namespace {

constexpr Rect Tray{276, 856, 1368, 140};
constexpr float BesideTray = 180; // on phones, units kept free beside the tray for the back button
constexpr float SocketY = 24, SocketHeight = 92;
constexpr Rect ToolSocket{24, SocketY, 344, SocketHeight}, MarkerSocket{388, SocketY, 454, SocketHeight},
    WidthSocket{862, SocketY, 248, SocketHeight};
constexpr Colour RimPointed = Colour::Bytes(86, 93, 104);

constexpr double WipeSeconds = 2.5; // within which a second press wipes the board
// A second press sooner than this only asks again: it belongs to a double click, or to somebody who takes
// back strokes with Backspace.
constexpr double DoubleClickSeconds = 0.35;

// The view of the board, in metres: space beside it, space above and below it if it were centred, and how far
// it is above the middle of the picture, because the tray is below.
constexpr float RoomBeside = 0.4f, RoomAbove = 1, Raised = 0.65f;
constexpr float BlendSeconds = 0.45f;

} // namespace

BoardScreen::BoardScreen() {
    shade = 0;
    hidesBanner = true;
    talk = Vec2(56, Tray.y - 18);
}

WorldBoards& BoardScreen::Boards() const { return board->World()->boards; }

void BoardScreen::Draw(VaelWhiteboard& on) {
    if (IsOpen()) return;
    board = on;
    Open();
}

void BoardScreen::OnOpened() {
    padPointer = engine::Canvas::ScreenSize() / 2.0f;
    thumbRests = VaelTouchPointer::Held();
    stroking = Press::None;
    shape.open = false;
    wipeArmedUntil = 0;
}

void BoardScreen::OnClosed() {
    EndStroke();
    if (!board) return;
    if (std::exchange(shape.open, false)) board->EndPreview();
    if (VaelWorld* world = board->World()) world->progress.Save();
}

// The tray

void BoardScreen::Build() {
    Kit kit;
    kit.navigation = Navigation::None; // the gamepad draws, so it mustn't select buttons
    Element& tray = kit.Plate(Stage(), "Marker tray", Tray.x, Tray.y, Tray.width, Tray.height);
    if (Application::Mobile()) { // larger, for thumbs
        Vec2 window = engine::Canvas::ScreenSize();
        tray.MovePivot({0.5f, 0});
        tray.SetScale(Clamp((Kit::FrameH * window.x / window.y - BesideTray) / Tray.width, 1.0f, 1.5f));
    }
    BuildTools(kit, tray);
    BuildMarkers(kit, tray);
    BuildWidths(kit, tray);
    std::string key = VaelInput::PadInHand() ? VaelInput::P(Pad::View) : "";
    wipe = kit.Button(
        tray, VaelLoc::T("WIPE"), key, 1130, 40, 214, 60, [this] { RequestWipe(); }, false);
    kit.KeyRow(Stage(), [] { return Hints(); });
    ring = kit.Image(Root(), "Brush outline", board_icon::Ring(), Colour());
    ring->SetTakesPointer(false);
    ring->GetElement().SetAnchor(Vec2(0));
    ring->Object().SetActive(false);
    pen = kit.Image(ring, "Pen", board_icon::Disc(), Colour());
    pen->SetTakesPointer(false);
    pen->GetElement().SetPlace({});
}

void BoardScreen::BuildTools(Kit& kit, Element& tray) {
    auto& socket = kit.Socket(tray, ToolSocket.x, ToolSocket.y, ToolSocket.width, ToolSocket.height);
    for (int i = 0; i < Tools; i++) {
        Choice& choice = tools[size_t(i)];
        choice.plate = kit.Label(socket, 16 + 64 * float(i), 20, 56, 52);
        choice.sign = kit.Image(choice.plate, "Icon", board_icon::Tool(i), Kit::Cream());
        choice.sign->SetTakesPointer(false);
        Kit::Place(choice.sign->GetElement(), 10, 8, 36, 36);
        choice.hover = kit.Clickable(choice.plate, [this, i] { SetTool(Tool(i)); }).hover;
    }
}

void BoardScreen::BuildMarkers(Kit& kit, Element& tray) {
    auto& socket = kit.Socket(tray, MarkerSocket.x, MarkerSocket.y, MarkerSocket.width, MarkerSocket.height);
    for (int i = 0; i < Markers; i++) {
        Choice& choice = markers[size_t(i)];
        choice.plate = kit.Image(socket, Format("Marker {}", i + 1), board_icon::Disc(), Kit::LabelHover());
        Kit::Place(choice.plate->GetElement(), 16 + 54 * float(i), 22, 48, 48);
        Kit::Centre(choice.plate->GetElement());
        BoardLine::Ink ink = InkOf(i);
        choice.sign =
            kit.Image(choice.plate, "Ink", board_icon::Disc(), Colour::Bytes(ink[0], ink[1], ink[2]));
        choice.sign->SetTakesPointer(false);
        Kit::Place(choice.sign->GetElement(), 6, 6, 36, 36);
        choice.hover = kit.Clickable(choice.plate, [this, i] { SelectMarker(i); }).hover;
    }
}

void BoardScreen::BuildWidths(Kit& kit, Element& tray) {
    auto& socket = kit.Socket(tray, WidthSocket.x, WidthSocket.y, WidthSocket.width, WidthSocket.height);
    for (int i = 0; i < Widths; i++) {
        Choice& choice = widths[size_t(i)];
        choice.plate = kit.Label(socket, 16 + 56 * float(i), 20, 48, 52);
        choice.sign = kit.Image(choice.plate, "Dot", board_icon::Disc(), Kit::Cream());
        choice.sign->SetTakesPointer(false);
        float size = 6 + 6 * float(i);
        Kit::Place(choice.sign->GetElement(), 24 - size / 2, 26 - size / 2, size, size);
        choice.hover = kit.Clickable(choice.plate, [this, i] { SetWidth(i); }).hover;
    }
}

Kit::Hints BoardScreen::Hints() {
    auto done = [](Kit::Hints hints) {
        hints.push_back({{VaelInput::Interact.Label(), VaelInput::Back.Label()}, VaelLoc::T("Done")});
        return hints;
    };
    auto text = [](std::string_view key) { return std::string(key); };
    if (Application::Mobile()) return {{{text(VaelLoc::T("TAP"))}, VaelLoc::T("Draw")}};
    if (VaelInput::PadInHand()) {
        constexpr auto P = VaelInput::P;
        return done({{{P(Pad::RT)}, VaelLoc::T("Draw")},
                     {{P(Pad::LT)}, VaelLoc::T("Erase")},
                     {{P(Pad::LB), P(Pad::RB)}, VaelLoc::T("Line width")},
                     {{P(Pad::Left), P(Pad::Right)}, VaelLoc::T("Marker")},
                     {{P(Pad::X)}, VaelLoc::T("Tool")},
                     {{P(Pad::Up)}, VaelLoc::T("Undo")},
                     {{P(Pad::Down)}, VaelLoc::T("Redo")}});
    }
    std::string shift(VaelLoc::T("SHIFT")), control(VaelLoc::T("CTRL"));
    return done({{{"LMB"}, VaelLoc::T("Draw")},
                 {{"RMB"}, VaelLoc::T("Erase")},
                 {{"WHEEL"}, VaelLoc::T("Line width")},
                 {{shift}, VaelLoc::T("Straight line")},
                 {{control, "Z"}, VaelLoc::T("Undo")},
                 {{control, "Y"}, VaelLoc::T("Redo")}});
}

void BoardScreen::Refresh() {
    bool armed = Time::Unscaled() < wipeArmedUntil;
    if (wipe) Kit::SetButton(*wipe, armed ? VaelLoc::T("SURE?") : VaelLoc::T("WIPE"), true);
}

void BoardScreen::MarkTray() {
    auto mark = [](Choice& choice, bool chosen) {
        if (!choice.plate) return;
        bool pointed = choice.hover && choice.hover->Over();
        Kit::MarkLabel(choice.plate, nullptr, chosen, pointed);
        choice.sign->SetColour(chosen ? Colour() : Kit::Cream());
        Kit::Lift(&choice.plate->GetElement(), chosen, pointed);
    };
    for (int i = 0; i < Tools; i++) mark(tools[size_t(i)], int(tool) == i);
    for (int i = 0; i < Widths; i++) mark(widths[size_t(i)], width == i);
    for (int i = 0; i < Markers; i++) {
        Choice& choice = markers[size_t(i)];
        if (!choice.plate) continue;
        bool chosen = marker == i && tool != Tool::Eraser, pointed = choice.hover && choice.hover->Over();
        choice.plate->SetColour(chosen ? Kit::Orange() : pointed ? RimPointed : Kit::LabelHover());
        Kit::Lift(&choice.plate->GetElement(), chosen, pointed);
    }
}

void BoardScreen::Animate() {
    MarkTray();
    if (!IsOpen() && ring) ring->Object().SetActive(false);
}

// Choices

void BoardScreen::SetTool(Tool wanted) {
    if (shape.open || wanted == tool) return;
    if (wanted == Tool::Eraser) toolBeforeEraser = tool;
    tool = wanted;
}

void BoardScreen::SetEraser(bool on) { SetTool(on ? Tool::Eraser : toolBeforeEraser); }

void BoardScreen::SelectMarker(int index) {
    marker = Clamp(index, 0, Markers - 1);
    if (tool == Tool::Eraser) SetEraser(false);
}

void BoardScreen::SetWidth(int index) { width = Clamp(index, 0, Widths - 1); }

void BoardScreen::Undo() {
    if (board && stroking == Press::None && !shape.open) Boards().Undo(board->Station());
}

void BoardScreen::Redo() {
    if (board && stroking == Press::None && !shape.open) Boards().Redo(board->Station());
}

void BoardScreen::RequestWipe() {
    if (!board) return;
    double left = wipeArmedUntil - Time::Unscaled();
    if (left > 0 && left < WipeSeconds - DoubleClickSeconds) {
        wipeArmedUntil = 0;
        Boards().Wipe(board->Station());
    } else {
        wipeArmedUntil = Time::Unscaled() + WipeSeconds;
    }
    Refresh();
}

// Keys

void BoardScreen::ReadKeys() {
    ReadToolKeys();
    Follow(ReadPointer());
}

void BoardScreen::ReadToolKeys() {
    int step = int(VaelInput::Pressed(Pad::Right)) - int(VaelInput::Pressed(Pad::Left));
    if (step != 0) SelectMarker((marker + step + Markers) % Markers);
    if (VaelInput::Pressed(Pad::Up)) Undo();
    if (VaelInput::Pressed(Pad::Down)) Redo();
    if (VaelInput::Pressed(Pad::X)) SetTool(Tool((int(tool) + 1) % Tools));
    if (VaelInput::Pressed(Pad::View)) RequestWipe();

    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (!keys) return;
    bool shift = keys->Held(Key::LeftShift) || keys->Held(Key::RightShift);
    if (keys->Held(Key::LeftCtrl) || keys->Held(Key::RightCtrl)) {
        if (keys->Pressed(Key::Z))
            shift ? Redo() : Undo();
        else if (keys->Pressed(Key::Y))
            Redo();
        return;
    }
    for (int i = 0; i < Markers; i++) {
        if (keys->Pressed(Key(int(Key::Digit1) + i))) SelectMarker(i);
    }
    if (keys->Pressed(Key::X)) SetEraser(tool != Tool::Eraser);
    if (keys->Pressed(Key::Delete) || keys->Pressed(Key::Backspace)) RequestWipe();
}

// The camera

/// Moves the camera from the walker's view to the board, and back.
void BoardScreen::LateUpdate() {
    if (blend == 0 && !IsOpen()) return;
    auto* walker = Object().Get<VaelWalker>();
    auto* visual = Object().Get<VaelPlayerVisual>();
    bool stays = board && walker && walker->viewCamera;
    blend = stays ? MoveTowards(blend, IsOpen() ? 1 : 0, Time::UnscaledDelta() / BlendSeconds) : 0;
    if (visual) visual->hiddenForView = blend > 0;
    if (blend == 0) return;

    const Camera& camera = *walker->viewCamera;
    Vec3 out = board->WorldNormal(), up = board->WorldUp();
    float half = std::tan(camera.fieldOfView * DegreesToRadians / 2);
    float away = std::max((BoardInk::Size.x / 2 + RoomBeside) / (std::max(camera.Aspect(), 0.5f) * half),
                          (BoardInk::Size.y / 2 + RoomAbove) / half);
    DVec3 goal = board->WorldCentre() + DVec3(out * away - up * Raised);
    // Hides crewmates who stand between the camera and the board.
    ForEachRunning<VaelPlayerVisual>([&](VaelPlayerVisual& crewmate) {
        Vec3 from = Vec3(crewmate.Object().ExactPosition() - board->WorldCentre());
        if (Dot(from, out) < away && Length(ProjectOnPlane(from, out)) < BoardInk::Size.x / 2 + RoomBeside)
            crewmate.hiddenForView = true;
    });
    float share = Smoothstep(blend);
    SceneObject& eyes = camera.Object();
    eyes.SetPose(eyes.ExactPosition() + (goal - eyes.ExactPosition()) * double(share),
                 Slerp(eyes.Rotation(), Look(-out, up), share));
}
