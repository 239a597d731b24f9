// What the pointer does at a whiteboard: strokes, shapes, and the ring round the pen.
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/EventSystem.h"
#include "screens/leisure/BoardScreen.h"
#include "services/audio/VaelOneShot.h"
#include "services/input/VaelTouchPointer.h"
#include "world/leisure/WorldBoards.h"

using Pad = VaelInput::PadButton;

namespace {

constexpr float PenRadii[] = {0.006f, 0.011f, 0.02f, 0.035f}, EraserRadii[] = {0.035f, 0.07f, 0.12f, 0.2f};
constexpr BoardLine::Ink Inks[] = {
    {30, 35, 42},   // charcoal
    {31, 91, 214},  // blue
    {216, 50, 46},  // red
    {30, 154, 75},  // green
    {240, 122, 26}, // orange
    {123, 63, 196}, // purple
    {122, 82, 52},  // brown
    {232, 86, 156}, // pink
};

constexpr float SmallestShape = 0.01f; // metres; smaller shapes aren't drawn
constexpr int CircleCorners = 72;
/// The pointer must move by this share of the pen's radius before the stroke goes on. Otherwise, a trembling
/// hand would add many points in one place.
constexpr float SmallestStep = 0.15f;
// Once the pointer has rested this long, the line is drawn up to it. Shorter rests may only be gaps between a
// mouse's reports.
constexpr double RestSeconds = 0.05;
constexpr float CurveStep = 0.02f;   // roughly how many metres lie between two points of a curve
constexpr int MostSteps = 8;         // points of one curve at most
constexpr float SharpestBend = 0.3f; // cosine; sharper bends are corners
// Metres that are drawn from one sound of the pen to the next, and the sounds' volume.
constexpr float BetweenSounds = 0.7f, PenVolume = 0.25f;
/// The share of the camera's movement to the board after which the pen writes. Before that, it would write
/// beside the pointer.
constexpr float Arrived = 0.98f;
constexpr float SmallestRing = 6;     // least width of the ring round the pen, in pixels
constexpr float SmallestPadRing = 48; // the same with a gamepad, in units of a screen of 1920 × 1080

/// The board's rectangle in pixels, less a margin.
Rect PlaceInPicture(const VaelWhiteboard& board, const Camera& eyes) {
    Vec3 up = board.WorldUp(), right = Cross(board.WorldNormal(), up);
    DVec3 half((right * BoardInk::Size.x + up * BoardInk::Size.y) * 0.499f), centre = board.WorldCentre();
    Vec2 low(eyes.WorldToScreen(centre - half)), high(eyes.WorldToScreen(centre + half));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

} // namespace

BoardLine::Ink BoardScreen::InkOf(int marker) { return Inks[marker]; }
float BoardScreen::Radius(bool erases) const { return (erases ? EraserRadii : PenRadii)[width]; }

BoardScreen::Pointer BoardScreen::ReadPointer() {
    Pointer pointer;
    const Mouse* mouse = VaelInput::PlayMouse();
    if (VaelTouchPointer::Touching()) {
        padPointer = VaelTouchPointer::Position();
        thumbRests &= VaelTouchPointer::Held() && !VaelTouchPointer::Down();
        pointer.draws = VaelTouchPointer::Held() && !thumbRests;
    } else if (VaelInput::PadInHand()) {
        // Keeps the pointer on the board: nothing would show it anywhere else.
        const Camera* eyes = Camera::Main();
        if (eyes && blend >= Arrived)
            padPointer = VaelInput::MovePointer(padPointer, PlaceInPicture(*board, *eyes));
        pointer.draws = VaelInput::Held(Pad::RT);
        pointer.erases = VaelInput::Held(Pad::LT);
        pointer.wider = int(VaelInput::Pressed(Pad::RB)) - int(VaelInput::Pressed(Pad::LB));
        pointer.pixel = padPointer;
        return pointer;
    } else if (mouse) {
        padPointer = mouse->position;
        pointer.way = mouse->way;
        pointer.draws = mouse->left.Held();
        pointer.erases = mouse->right.Held();
        pointer.wider = int(mouse->notches > 0) - int(mouse->notches < 0);
    }
    pointer.pixel = padPointer;
    pointer.overTray = EventSystem::ElementAt(padPointer) != nullptr;
    return pointer;
}

void BoardScreen::Follow(const Pointer& pointer) {
    const Camera* eyes = Camera::Main();
    if (!eyes) return;
    if (!pointer.overTray && pointer.wider) SetWidth(width + pointer.wider);
    Press press = pointer.draws ? Press::Draws : pointer.erases ? Press::Erases : Press::None;
    bool erases = press == Press::Erases || tool == Tool::Eraser, arrived = blend >= Arrived;
    auto place = board->PlaceOn(eyes->RayThroughPixel(pointer.pixel));
    ShowRing(pointer.pixel, place && arrived && !pointer.overTray, erases);

    if (shape.open) {
        if (place) shape.end = *place;
        if (press != Press::Draws || !arrived) return FinishShape();
        return board->ShowPreview(Shape(), Ink());
    }
    bool begins = stroking == Press::None;
    if (!place || press == Press::None || !arrived || (pointer.overTray && begins)) {
        return EndStroke();
    }
    const Keyboard* keys = VaelInput::PlayKeyboard();
    bool straight = keys && !VaelInput::PadInHand() && tool == Tool::Marker &&
                    (keys->Held(Key::LeftShift) || keys->Held(Key::RightShift));
    bool hasShape = straight || (tool != Tool::Marker && tool != Tool::Eraser);
    if (begins && press == Press::Draws && hasShape) {
        shape = {true, straight ? Tool::Line : tool, *place, *place};
        return;
    }
    float radius = Radius(erases);
    if (stroking != press) {
        EndStroke();
        written = {*place, radius};
        Boards().SetPen(board->Station(), erases ? BoardInk::Paper : Ink(), written);
        stroking = press;
        last = *place;
        along = Vec2(0);
        unheard = BetweenSounds;
    } else {
        for (Vec2 pixel : pointer.way) {
            if (auto passed = board->PlaceOn(eyes->RayThroughPixel(pixel))) DrawTo(*passed, radius);
        }
        DrawTo(*place, radius);
    }
    Squeak();
}

/// Continues the stroke towards the pointer. A quick hand gives few points, so the stroke is drawn as a
/// curve: it passes through the middle between each two points, and bends towards the points themselves. At a
/// corner it goes through the point.
void BoardScreen::DrawTo(Vec2 place, float radius) {
    Vec2 way = (place - last) * BoardInk::Size;
    float length = Length(way);
    if (length < radius * SmallestStep) {
        if (Time::Unscaled() > movedAt + RestSeconds) FinishLine();
        return;
    }
    movedAt = Time::Unscaled();
    bool corner = Dot(along, way) < SharpestBend * length;
    if (corner) FinishLine();
    Vec2 start = written.at, middle = (last + place) / 2.0f;
    int steps = corner ? 1 : Clamp(int(length / CurveStep), 1, MostSteps);
    for (int i = 1; i <= steps; i++) {
        float t = float(i) / float(steps);
        Vec2 towards = glm::mix(start, last, t), away = glm::mix(last, middle, t);
        written = {glm::mix(towards, away, t), radius};
        Boards().Stroke(written);
    }
    last = place;
    along = way / length;
    unheard += length;
}

void BoardScreen::FinishLine() {
    if (stroking == Press::None || written.at == last || !board || !board->World()) return;
    written.at = last;
    Boards().Stroke(written);
}

void BoardScreen::EndStroke() {
    FinishLine();
    stroking = Press::None;
}

void BoardScreen::Squeak() {
    if (unheard < BetweenSounds) return;
    unheard = 0;
    if (auto library = VaelOneShot::Library()) VaelOneShot::Play(library->pen, {}, PenVolume);
}

std::vector<BoardInk::Point> BoardScreen::Shape() const {
    std::vector<BoardInk::Point> points;
    Vec2 start = shape.start, end = shape.end;
    auto add = [&](Vec2 at) { points.push_back({at, Radius(false)}); };
    switch (shape.kind) {
    case Tool::Box:
        add(start);
        add({end.x, start.y});
        add(end);
        add({start.x, end.y});
        add(start);
        break;
    case Tool::Circle: {
        float radius = Length((end - start) * BoardInk::Size);
        for (int i = 0; i <= CircleCorners; i++) {
            float angle = 2 * Pi * float(i) / CircleCorners;
            add(start + Vec2(std::cos(angle), std::sin(angle)) * radius / BoardInk::Size);
        }
        break;
    }
    default:
        add(start);
        add(end);
    }
    return points;
}

void BoardScreen::FinishShape() {
    shape.open = false;
    board->EndPreview();
    if (Length((shape.end - shape.start) * BoardInk::Size) < SmallestShape) return;
    std::vector<BoardInk::Point> points = Shape();
    unheard = BetweenSounds;
    Squeak();
    Boards().SetPen(board->Station(), Ink(), points[0]);
    for (const BoardInk::Point& point : std::span(points).subspan(1)) Boards().Stroke(point);
}

void BoardScreen::ShowRing(Vec2 pixel, bool visible, bool erases) {
    ring->Object().SetActive(visible);
    if (!visible) return;
    const Camera& eyes = *Camera::Main();
    const SceneObject& object = eyes.Object();
    float depth =
        std::max(0.1f, Dot(Vec3(board->WorldCentre() - object.ExactPosition()), object.ForwardAxis()));
    float screen = engine::Canvas::ScreenSize().y;
    float across = Radius(erases) * screen / (std::tan(eyes.fieldOfView * DegreesToRadians / 2) * depth);
    float unit = Root().Size().y / screen;
    across = std::max(SmallestRing, across) * unit;
    ring->GetElement().SetPosition(pixel * unit);
    // With a gamepad, there is no mouse pointer to show where a thin pen is.
    bool pad = VaelInput::PadInHand();
    ring->GetElement().SetSize(Vec2(pad ? std::max(SmallestPadRing, across) : across));
    pen->SetEnabled(pad && !erases);
    pen->SetColour(Colour::Bytes(Ink()[0], Ink()[1], Ink()[2]));
    pen->GetElement().SetSize(Vec2(across));
}
