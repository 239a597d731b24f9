#include "engine/ui/Button.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Group.h"
#include "engine/ui/ScrollBar.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Stage.h"

using namespace engine;

class EventSystemTest : public Stage {
protected:
    Button& MakeButton(float x, float y, SceneObject* parent = nullptr) {
        Button& button = Box(x, y, 100, 40, parent).Object().Add<Button>();
        button.Clicked.Add([&] { clicks++; });
        return button;
    }
    // Records most of an element's pointer events in `heard`, each after the name given here.
    void Listen(SceneObject& object, const std::string& name) {
        auto& events = object.GetOrAdd<ElementEvents>();
        auto note = [&](ElementEvents::PointerNotice& notice, const char* what) {
            notice.Add([this, text = name + what](PointerEvent&) { heard += text + " "; });
        };
        note(events.Entered, "+");
        note(events.Left, "-");
        note(events.Pressed, " down");
        note(events.Released, " up");
        note(events.Clicked, " click");
        note(events.DragBegan, " begin");
        note(events.DragEnded, " end");
        note(events.Dropped, " drop");
        events.Dragged.Add([](PointerEvent&) {});
    }
    std::string Heard() { return std::exchange(heard, ""); }

    int clicks = 0;
    std::string heard;
};

TEST_F(EventSystemTest, HitsWhatIsDrawnOnTop) {
    Image& below = Box(0, 0, 400, 400);
    Image& above = Box(100, 100, 100, 100);
    auto at = [](float x, float y) { return EventSystem::ElementAt({x, 1080 - y}); };
    EXPECT_EQ(at(150, 150), &above.Object());
    EXPECT_EQ(at(50, 50), &below.Object());
    EXPECT_EQ(at(500, 50), nullptr);

    above.SetAlpha(0); // invisible images still take the pointer, as screens use them for that
    EXPECT_EQ(at(150, 150), &above.Object());
    above.SetHitMargins({-50, 0, 20, 0});
    EXPECT_EQ(at(60, 150), &above.Object());
    EXPECT_EQ(at(190, 150), &below.Object());
    above.SetHitFilter([](Vec2 pixel) { return pixel.x > 150; });
    EXPECT_EQ(at(140, 150), &below.Object());
    above.SetHitFilter(nullptr);
    above.SetHitMargins(Vec4(0));
    above.GetElement().SetTurn(45); // about its upper left corner
    EXPECT_EQ(at(110, 190), &below.Object());
    EXPECT_EQ(at(150, 70), &above.Object());
    above.GetElement().SetTurn(0);

    auto& group = above.Object().Add<Group>();
    group.SetTakesPointer(false);
    EXPECT_EQ(at(150, 150), &below.Object());
    group.SetTakesPointer(true);

    below.Object().Add<ElementClip>();
    above.Object().SetParent(&below.Object(), Keep::LocalPose);
    above.GetElement().SetTopLeft(350, 0, 100, 100);
    EXPECT_EQ(at(390, 50), &above.Object());
    EXPECT_EQ(at(420, 50), nullptr);

    SceneObject& cover = SceneObject::Create("cover");
    auto& front = cover.Add<Canvas>();
    front.SetOrder(1);
    Image& veil = Box(0, 0, 1000, 1000, &cover);
    EXPECT_EQ(at(50, 50), &veil.Object());
    front.SetTakesPointer(false);
    EXPECT_EQ(at(50, 50), &below.Object());
    front.SetTakesPointer(true);
    front.SetShown(false);
    EXPECT_EQ(at(50, 50), &below.Object());
    front.SetShown(true);
    veil.Object().Add<Canvas>().SetShown(false);
    EXPECT_EQ(at(50, 50), &below.Object());
    cover.DestroyNow();
}

TEST_F(EventSystemTest, EventsFindTheNearestListenerAndHoverTellsAll) {
    SceneObject& row = Box(0, 0, 400, 100).Object();
    SceneObject& chip = Box(10, 10, 50, 50, &row).Object();
    Box(0, 0, 20, 20, &chip); // the chip's label
    Listen(row, "row");
    Point(15, 15);
    EXPECT_EQ(Heard(), "row+ ");
    Press(true);
    Press(false);
    EXPECT_EQ(Heard(), "row down row up row click ");

    Listen(chip, "chip");
    Point(16, 16);
    EXPECT_EQ(Heard(), "chip+ ");
    Click(16, 16);
    EXPECT_EQ(Heard(), "chip down chip up chip click ");
    Point(200, 50);
    EXPECT_EQ(Heard(), "chip- ");
    EXPECT_TRUE(row.Get<ElementEvents>()->Over());
    EXPECT_TRUE(EventSystem::PointerOverElement());

    row.SetActive(false);
    Run();
    EXPECT_EQ(Heard(), "row- ");
    EXPECT_FALSE(EventSystem::PointerOverElement());
}

TEST_F(EventSystemTest, DropsBeforeTheDragEnds) {
    SceneObject& tool = Box(0, 0, 100, 100).Object();
    SceneObject& slot = Box(500, 0, 100, 100).Object();
    Listen(tool, "tool");
    Listen(slot, "slot");
    Point(50, 50);
    Press(true);
    Point(55, 50); // a movement that is too short for a drag
    EXPECT_EQ(Heard(), "tool+ tool down ");
    Point(550, 50);
    Press(false);
    EXPECT_EQ(Heard(), "tool- slot+ tool begin tool up slot drop tool end ");
}

TEST_F(EventSystemTest, CountsClicksAndButtons) {
    SceneObject& card = Box(0, 0, 100, 100).Object();
    std::vector<int> counts;
    std::vector<PointerButton> buttons;
    card.GetOrAdd<ElementEvents>().Clicked.Add([&](PointerEvent& event) {
        counts.push_back(event.clicks);
        buttons.push_back(event.button);
    });
    Click(50, 50);
    Click(50, 50);
    Run(30);
    Click(50, 50);
    Press(true, MouseButton::Right);
    Press(false, MouseButton::Right);
    EXPECT_EQ(counts, (std::vector<int>{1, 2, 1, 1}));
    EXPECT_EQ(buttons.back(), PointerButton::Right);

    counts.clear();
    Run(30);
    for (bool down : {true, false, true, false}) {
        Input::SetTouch(7, down, {50, 1030});
        Run(2);
    }
    EXPECT_EQ(counts, (std::vector<int>{1, 2})) << "a finger taps twice";
}

TEST_F(EventSystemTest, ButtonsAnswerPointerKeysAndPad) {
    Button& left = MakeButton(100, 100);
    Button& right = MakeButton(300, 120);
    MakeButton(100, 300);
    left.SetColours(StateColours{.highlighted = {1.5f, 1.5f, 1.5f, 1}, .fadeSeconds = 0.08f});
    Click(110, 110);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(EventSystem::Selected(), &left.Object());

    Tap(Key::Right);
    EXPECT_EQ(EventSystem::Selected(), &right.Object());
    Tap(Key::Enter);
    EXPECT_EQ(clicks, 2);
    int pad = Input::AddGamepad("test");
    Input::SetGamepad(pad, GamepadState().Press(PadButton::Left));
    Run();
    Input::SetGamepad(pad, GamepadState().Press(PadButton::South));
    Run();
    Input::SetGamepad(pad, {});
    Run();
    EXPECT_EQ(EventSystem::Selected(), &left.Object());
    EXPECT_EQ(clicks, 3);

    EventSystem::Select(nullptr);
    Point(110, 111);
    Run(10);
    EXPECT_EQ(left.GetState(), Selectable::State::Highlighted);
    EXPECT_FLOAT_EQ(left.Target()->Tint().r, 1.5f);

    left.SetInteractable(false);
    Click(110, 110);
    root.Add<Group>().SetInteractable(false);
    Click(310, 130);
    EXPECT_EQ(clicks, 3);
    EXPECT_EQ(right.GetState(), Selectable::State::Disabled);
}

TEST_F(EventSystemTest, AHandlerMayDestroyTheScreen) {
    SceneObject& panel = Box(0, 0, 500, 500).Object();
    Button& button = MakeButton(10, 10, &panel);
    button.Clicked.Add([&] { panel.DestroyNow(); });
    Click(20, 20);
    EXPECT_EQ(clicks, 1);
    Run(3);
    EXPECT_EQ(EventSystem::Selected(), nullptr);

    SceneObject& again = Box(0, 0, 500, 500).Object();
    again.GetOrAdd<ElementEvents>().Pressed.Add([&](PointerEvent&) { again.DestroyNow(); });
    Click(20, 20);
    EXPECT_FALSE(EventSystem::PointerOverElement());
}

TEST_F(EventSystemTest, SlidersFollowPointerAndArrows) {
    Image& track = Box(100, 100, 200, 20);
    Slider& slider = track.Object().Add<Slider>();
    Element& handle = Element::Create("handle", &track.Object());
    handle.SetSize({20, 20});
    slider.SetHandle(&handle);
    slider.SetRange(0, 50);
    std::vector<float> changes;
    slider.Changed.Add([&](float value) { changes.push_back(value); });
    slider.SetValueSilently(25);
    EXPECT_TRUE(changes.empty());
    EXPECT_EQ(handle.Place().lowAnchor.x, 0.5f);

    // On the handle, but right of its middle: the handle must not move before the pointer does.
    Point(205, 110);
    Press(true);
    EXPECT_EQ(slider.Value(), 25);
    Point(245, 110);
    EXPECT_NEAR(slider.Value(), 35, 0.01f);
    Point(900, 110);
    Press(false);
    EXPECT_EQ(slider.Value(), 50);
    Click(150, 110); // beside the handle, which jumps there
    EXPECT_NEAR(slider.Value(), 12.5f, 0.01f);
    Tap(Key::Left);
    EXPECT_NEAR(slider.Value(), 7.5f, 0.01f);
    EXPECT_EQ(changes.size(), 4u);
}

class ScrollViewTest : public EventSystemTest {
protected:
    ScrollViewTest() {
        window.Object().Add<ElementClip>();
        content.SetPlace({.lowAnchor = {0, 1}, .highAnchor = {1, 1}, .pivot = {0.5f, 1}, .size = {0, 1000}});
        view.SetContent(&content);
        view.wheelStep = 40;
    }
    Image& window = Box(0, 0, 300, 600);
    Element& content = Element::Create("content", &window.Object());
    ScrollView& view = window.Object().Add<ScrollView>();
};

TEST_F(ScrollViewTest, MovesByWheelDragAndBar) {
    int moves = 0;
    view.Moved.Add([&] { moves++; });
    Point(50, 50);
    moves = 0;
    Input::Scroll({0, -2});
    Run();
    EXPECT_EQ(view.Position(), 80);
    EXPECT_EQ(moves, 1);
    Input::Scroll({0, 5});
    Run();
    EXPECT_EQ(view.Position(), 0);

    MakeButton(0, 280, &content.Object());
    Point(50, 300);
    Press(true);
    Point(50, 250);
    Point(50, 200);
    Point(50, 150);
    EXPECT_NEAR(view.Position(), 100, 0.01f); // counted from where the drag was recognised
    Press(false);
    EXPECT_EQ(clicks, 0);
    float thrown = view.Position();
    Run(10);
    EXPECT_GT(view.Position(), thrown + 20);
    Run(500);
    EXPECT_EQ(view.Speed(), 0);

    ScrollBar& bar = Box(300, 0, 10, 600).Object().Add<ScrollBar>();
    Element& thumb = Element::Create("thumb", &bar.Object());
    thumb.Stretch();
    bar.SetHandle(&thumb);
    view.SetBar(&bar, true);
    view.ScrollToTop();
    Run();
    EXPECT_EQ(bar.Value(), 1);
    EXPECT_NEAR(thumb.RectSize().y, 360, 0.01f);
    Point(305, 100);
    Press(true);
    Point(305, 220);
    EXPECT_NEAR(view.Position(), 200, 0.1f);
    Press(false);
    int pad = Input::AddGamepad("test");
    Input::SetGamepad(pad, {.leftStick = {0, -1}});
    Run();
    EXPECT_NEAR(view.Position(), 400, 0.1f); // half a view farther, but not beyond the end
    Input::SetGamepad(pad, {});
    Run();

    content.SetHeight(500);
    Run();
    EXPECT_EQ(view.Position(), 0);
    EXPECT_FALSE(bar.Object().ActiveSelf());
}

TEST_F(ScrollViewTest, BringsItemsIntoView) {
    Element& item = Box(0, 700, 300, 50, &content.Object()).GetElement();
    view.ScrollIntoView(item, 10);
    EXPECT_NEAR(view.Position(), 160, 0.01f);
    view.ScrollIntoView(item, 10);
    EXPECT_NEAR(view.Position(), 160, 0.01f);
    view.SetPosition(400);
    item.SetTopLeft(0, 300, 300, 50);
    view.ScrollIntoView(item);
    EXPECT_NEAR(view.Position(), 300, 0.01f);
}

TEST_F(ScrollViewTest, KeysEnterItWhereItIsSeen) {
    Button& seen = MakeButton(0, 500, &content.Object());
    Button& away = MakeButton(0, 700, &content.Object());
    MakeButton(0, 800).Select();
    Tap(Key::Up);
    EXPECT_EQ(EventSystem::Selected(), &seen.Object());
    MakeButton(0, 610); // not part of the view, but nearer than `away`
    Tap(Key::Down);
    EXPECT_EQ(EventSystem::Selected(), &away.Object()) << "who is inside scrolls";
}

TEST_F(ScrollViewTest, KeysGoFromAHeadingToTheFirstBelow) {
    Button& heading = MakeButton(0, 0, &content.Object());
    heading.Object().Get<Element>()->SetWidth(300);
    Button& first = MakeButton(0, 60, &content.Object());
    Button& second = MakeButton(100, 60, &content.Object());
    heading.Select();
    Tap(Key::Down);
    EXPECT_EQ(EventSystem::Selected(), &first.Object());
    Tap(Key::Right);
    Tap(Key::Right);
    EXPECT_EQ(EventSystem::Selected(), &second.Object()) << "the heading isn't beside it";
}
