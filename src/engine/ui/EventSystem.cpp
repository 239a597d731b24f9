#include "engine/ui/EventSystem.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/platform/Window.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerHits.h"
#include "engine/ui/Selectable.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <map>
#include <utility>

namespace engine {
namespace {

constexpr double DoubleClickSeconds = 0.35;
constexpr float DragPixels = 10;   // a drag begins after this much movement, at a screen height of 1080
constexpr float StickReach = 0.5f; // tilt from which a stick counts as an arrow
// Seconds until an arrow that is held moves the selection again: the first time, and each time after that.
constexpr double FirstRepeat = 0.5, NextRepeat = 0.1;

// A button of a pointer, and its latest press.
struct Press {
    bool down = false;
    PointerEvent event;
    Ref<SceneObject> clicked; // the object that would get the click
    double time = -1;
};

struct Pointer {
    Ref<SceneObject> over;
    std::vector<Ref<ElementEvents>> entered; // innermost first
    std::array<Press, 3> presses;
    Vec2 position{0};
};

struct State {
    Ref<SceneObject> selected;
    std::map<int, Pointer> pointers;
    Press lastTap;  // each touch is a pointer of its own, but two quick ones make a double click
    int arrow = -1; // index of the arrow that is held, or −1
    double nextMove = 0;
    // Arrows and stick that were held at the last `ForgetHeld`. They have no effect until they are let go.
    std::bitset<4> staleArrows;
    bool staleStick = false;
};
State& Get() {
    static auto* state = new State;
    return *state;
}

// Returns the nearest `ElementEvents`, from an object upwards, that has a handler for this event.
template <class E> ElementEvents* Listener(SceneObject* from, E ElementEvents::*event) {
    for (SceneObject* object = from; object; object = object->Parent()) {
        auto* events = object->Get<ElementEvents>();
        if (events && events->Running() && !(events->*event).Empty()) return events;
    }
    return nullptr;
}

// Raises an event on the nearest object with a handler, and returns that object.
SceneObject* Send(SceneObject* to, ElementEvents::PointerNotice ElementEvents::*notice, PointerEvent& event) {
    ElementEvents* events = Listener(to, notice);
    if (!events) return nullptr;
    Ref<SceneObject> object = &events->Object();
    (events->*notice)(event);
    return object;
}

SceneObject* Owner(ElementEvents* events) { return events ? &events->Object() : nullptr; }

} // namespace

// Selection

SceneObject* EventSystem::Selected() {
    SceneObject* object = Get().selected;
    return object && object->Active() ? object : nullptr;
}

void EventSystem::Select(SceneObject* object) {
    SceneObject* before = Get().selected;
    if (before == object) return;
    Get().selected = object;
    if (auto* events = before ? before->Get<ElementEvents>() : nullptr) events->Deselected();
    if (Get().selected != object || !object) return; // a handler has selected something else
    if (auto* events = object->Get<ElementEvents>()) events->Selected();
}

// Pointers

SceneObject* EventSystem::ElementAt(Vec2 pixel) {
    Graphic* hit = PointerHits::Find(pixel);
    return hit ? &hit->Object() : nullptr;
}

bool EventSystem::PointerOverElement(int pointer) {
    auto found = Get().pointers.find(pointer);
    return found != Get().pointers.end() && found->second.over;
}

void EventSystem::Hover(int id, SceneObject* over, PointerEvent event) {
    Pointer& pointer = Get().pointers[id];
    pointer.over = over;
    std::vector<Ref<ElementEvents>> now;
    for (SceneObject* object = over; object; object = object->Parent()) {
        if (auto* events = object->Get<ElementEvents>()) now.push_back(events);
    }
    auto before = std::exchange(pointer.entered, now);
    auto contains = [](const std::vector<Ref<ElementEvents>>& list, ElementEvents* events) {
        return std::any_of(list.begin(), list.end(), [&](auto& entry) { return entry.Get() == events; });
    };
    // An element that appears under a resting pointer, as when a screen opens, isn't entered until the
    // pointer moves or its wheel turns.
    if (event.movement == Vec2(0) && event.scroll == Vec2(0)) {
        std::erase_if(now, [&](auto& events) { return !contains(before, events); });
        pointer.entered = now;
    }
    for (Ref<ElementEvents>& events : before) {
        if (!events || contains(now, events)) continue;
        events->over = false;
        events->Left(event);
    }
    for (Ref<ElementEvents>& events : now) {
        if (!events || contains(before, events)) continue;
        events->over = true;
        events->Entered(event);
    }
}

namespace {

void BeginPress(Press& press, SceneObject* over) {
    PointerEvent& event = press.event;
    press.down = true;
    event.start = event.position;
    event.over = over;
    event.dragging = false;
    event.dragThreshold = true;
    event.dragged = nullptr;

    // A control that arrows can reach is selected by a press. A press outside of the selected element clears
    // the selection.
    Selectable* control = over ? over->InParents<Selectable>() : nullptr;
    bool selects = control && control->navigation != Navigation::None && control->Usable();
    SceneObject* selected = EventSystem::Selected();
    if (selects)
        EventSystem::Select(&control->Object());
    else if (!selected || !over || !over->IsUnder(*selected))
        EventSystem::Select(nullptr);

    SceneObject* clicked = Owner(Listener(event.over, &ElementEvents::Clicked));
    bool again = clicked && clicked == press.clicked && Time::Unscaled() - press.time < DoubleClickSeconds;
    event.clicks = again ? event.clicks + 1 : 1;
    press.clicked = clicked;
    press.time = Time::Unscaled();

    event.pressed = Send(event.over, &ElementEvents::Pressed, event);
    event.dragged = Owner(Listener(event.over, &ElementEvents::Dragged));
    Send(event.dragged, &ElementEvents::DragReady, event);
}

void MovePress(Press& press) {
    PointerEvent& event = press.event;
    if (!event.dragged) return;
    float play = event.dragThreshold ? DragPixels * float(Window::Size().y) / 1080 : 0;
    if (!event.dragging && Length(event.position - event.start) > play) {
        event.dragging = true;
        press.clicked = nullptr;
        // When a list is dragged, the button under the finger is released.
        if (event.pressed && event.pressed != event.dragged) {
            Send(event.pressed, &ElementEvents::Released, event);
            event.pressed = nullptr;
        }
        Send(event.dragged, &ElementEvents::DragBegan, event);
    }
    if (event.dragging && event.movement != Vec2(0)) Send(event.dragged, &ElementEvents::Dragged, event);
}

void EndPress(Press& press, SceneObject* over) {
    PointerEvent& event = press.event;
    press.down = false;
    event.over = over;
    if (event.pressed) Send(event.pressed, &ElementEvents::Released, event);
    ElementEvents* clicked = Listener(event.over, &ElementEvents::Clicked);
    if (clicked && press.clicked && Owner(clicked) == press.clicked)
        Send(press.clicked, &ElementEvents::Clicked, event);
    if (event.dragging) {
        Send(event.over, &ElementEvents::Dropped, event);
        Send(event.dragged, &ElementEvents::DragEnded, event);
    }
    event.dragging = false;
    event.pressed = event.dragged = nullptr;
}

} // namespace

void EventSystem::MovePointer(int id, Vec2 position, std::span<const ButtonState* const> buttons,
                              Vec2 scroll) {
    auto [found, isNew] = Get().pointers.try_emplace(id);
    Pointer& pointer = found->second;
    if (isNew) pointer.presses[0] = Get().lastTap;
    Vec2 movement = position - pointer.position;
    pointer.position = position;
    Ref<SceneObject> over = ElementAt(position);
    PointerEvent event;
    event.pointer = id;
    event.position = position;
    event.movement = movement;
    event.over = over;
    event.scroll = scroll;
    Hover(id, over, event);

    for (size_t i = 0; i < buttons.size(); i++) {
        Press& press = pointer.presses[i];
        press.event.pointer = id;
        press.event.button = PointerButton(i);
        press.event.position = position;
        press.event.movement = movement;
        press.event.over = over;
        if (press.down) MovePress(press);
        if (press.down && buttons[i]->Released()) EndPress(press, over);
        if (!press.down && buttons[i]->Pressed()) BeginPress(press, over);
    }
    if (scroll != Vec2(0)) Send(over, &ElementEvents::Scrolled, event);
}

// Removes a pointer because the cursor was locked or the finger lifted. A press that hasn't ended yet ends
// without a click.
void EventSystem::RemovePointer(int id) {
    auto found = Get().pointers.find(id);
    if (found == Get().pointers.end()) return;
    for (Press& press : found->second.presses) {
        if (press.down) {
            press.clicked = nullptr;
            EndPress(press, nullptr);
        }
    }
    Hover(id, nullptr, {.pointer = id, .position = found->second.position});
    Get().lastTap = found->second.presses[0];
    Get().pointers.erase(id);
}

// Keys and pads

void EventSystem::ForgetHeld() {
    Get().staleArrows.set();
    Get().staleStick = true;
    Get().arrow = -1;
}
bool EventSystem::ArrowHeld() { return Get().arrow >= 0; }

void EventSystem::Navigate() {
    const Keyboard& keys = Input::Keyboard();
    const Gamepad* pad = Input::Gamepad();
    bool typing = !Input::Typed().Empty(); // the player is writing, so letters aren't arrows
    auto pressed = [&](Key key, PadButton button) {
        return keys.Pressed(key) || (pad && (*pad)[button].Pressed());
    };
    Vec2 stick = pad ? pad->leftStick : Vec2(0);
    State& now = Get();
    if (Length(stick) < StickReach) now.staleStick = false;
    if (now.staleStick) stick = Vec2(0);
    // Only the main direction counts: no thumb pushes a stick quite straight.
    if (std::abs(stick.x) < std::abs(stick.y))
        stick.x = 0;
    else
        stick.y = 0;

    constexpr struct {
        Key key, letter;
        PadButton button;
        Vec2 tilt;
    } Arrows[] = {{Key::Left, Key::A, PadButton::Left, {-1, 0}},
                  {Key::Right, Key::D, PadButton::Right, {1, 0}},
                  {Key::Up, Key::W, PadButton::Up, {0, 1}},
                  {Key::Down, Key::S, PadButton::Down, {0, -1}}};
    int tapped = -1, held = -1;
    for (int i = 3; i >= 0; i--) {
        auto& [key, letter, button, tilt] = Arrows[i];
        auto any = [&](bool (ButtonState::*is)() const) {
            return (keys[key].*is)() || (!typing && (keys[letter].*is)()) || (pad && ((*pad)[button].*is)());
        };
        bool taps = any(&ButtonState::Pressed), holds = any(&ButtonState::Held);
        if (taps || !holds) now.staleArrows.reset(i);
        if (taps) tapped = i;
        if ((holds && !now.staleArrows[i]) || Dot(stick, tilt) > StickReach) held = i;
    }
    // A tap always counts as new: two taps may come in two frames, with no frame between them in which
    // nothing is held.
    int arrow = tapped >= 0 ? tapped : held;
    bool isNew = tapped >= 0 || arrow != now.arrow;
    bool moves = arrow >= 0 && (isNew || Time::Unscaled() >= now.nextMove);
    now.arrow = arrow;
    if (moves) now.nextMove = Time::Unscaled() + (isNew ? FirstRepeat : NextRepeat);
    SceneObject* object = Selected();
    if (!object) return;
    if (moves) {
        Move(*object, MoveDirection(arrow));
        object = Selected();
    }
    auto* events = object ? object->Get<ElementEvents>() : nullptr;
    if (!events) return;
    if (pressed(Key::Enter, PadButton::South) || keys.Pressed(Key::KeypadEnter) || keys.Pressed(Key::Space)) {
        events->Submitted();
    } else if (pressed(Key::Escape, PadButton::East)) {
        events->Cancelled();
    }
}

void EventSystem::Move(SceneObject& object, MoveDirection direction) {
    Ref<Selectable> control = object.Get<Selectable>();
    if (auto* events = object.Get<ElementEvents>()) events->Moved(direction);
    if (Selected() != &object) return; // a handler has selected something else
    if (!control || control->navigation == Navigation::None) return;
    if (control->Usable() && control->TakesMove(direction)) return;
    if (Selectable* next = control->Neighbour(direction)) next->Select();
}

// Frame

void EventSystem::Step() {
    const Mouse& mouse = Input::Mouse();
    if (Cursor::Locked()) {
        RemovePointer(0);
    } else {
        auto [pointer, isNew] = Get().pointers.try_emplace(0);
        // A new pointer, such as after the cursor was locked, begins where the mouse was in the last frame.
        // Otherwise it would seem to have jumped here from the corner of the screen.
        if (isNew) pointer->second.position = mouse.position - mouse.movement;
        const ButtonState* buttons[] = {&mouse.left, &mouse.right, &mouse.middle};
        MovePointer(0, mouse.position, buttons, mouse.scroll);
    }
    if (const Touchscreen* screen = Input::Touchscreen()) {
        for (const FingerTouch& touch : screen->touches) {
            const ButtonState* contact[] = {&touch.contact};
            MovePointer(touch.id, touch.position, contact, Vec2(0));
            if (touch.contact.Released()) RemovePointer(touch.id);
        }
    }
    Navigate();
}

void EventSystem::Reset() { Get() = State(); }

} // namespace engine
