#include "engine/ui/Stack.h"
#include "engine/ui/Stage.h"

using namespace engine;

class ElementTest : public Stage {
protected:
    // Returns where the element's lower left and upper right corners are on the canvas.
    static Vec4 On(const Element& element) {
        Rect rect = element.Rect();
        Affine to = element.ToCanvas();
        return Vec4(to.Point({rect.x, rect.y}), to.Point({rect.Right(), rect.Top()}));
    }
    static void ExpectNear(Vec4 a, Vec4 b) {
        for (int i = 0; i < 4; i++) EXPECT_NEAR(a[i], b[i], 0.01f);
    }
};

TEST_F(ElementTest, LiesWhereItsPlacementSays) {
    struct {
        Element::Placement place;
        Vec4 corners;
    } cases[] = {
        {{}, {910, 490, 1010, 590}},
        {{.lowAnchor = {0, 0}, .highAnchor = {1, 1}, .size = {-20, -40}}, {10, 20, 1910, 1060}},
        {{.lowAnchor = {1, 1},
          .highAnchor = {1, 1},
          .pivot = {1, 1},
          .position = {-28, -28},
          .size = {244, 68}},
         {1648, 984, 1892, 1052}},
        {{.lowAnchor = {0, 0},
          .highAnchor = {1, 0},
          .pivot = {0.25f, 0},
          .position = {5, 7},
          .size = {0, 50}},
         {5, 7, 1925, 57}},
        {{.size = {100, 50}, .scale = {2, 2}}, {860, 490, 1060, 590}},
        {{.size = {100, 50}, .turn = 90}, {985, 490, 935, 590}},
    };
    Element& element = Element::Create("element", &root);
    for (auto& c : cases) {
        element.SetPlace(c.place);
        ExpectNear(On(element), c.corners);
    }
}

// Code that builds screens sets anchors, pivot, position and size in any order. None may change another.
TEST_F(ElementTest, SettersLeaveTheOtherValuesAlone) {
    Element& element = Element::Create("element", &root);
    element.SetPosition({10, 20});
    element.SetSize({200, 100});
    element.SetAnchors({0, 0}, {1, 0.5f});
    element.SetPivot({0, 1});
    EXPECT_EQ(element.Place().position, Vec2(10, 20));
    EXPECT_EQ(element.Place().size, Vec2(200, 100));

    element.SetTurn(30);
    Vec4 before = On(element);
    element.MovePivot({0.8f, 0.3f});
    EXPECT_EQ(element.Place().pivot, Vec2(0.8f, 0.3f));
    ExpectNear(On(element), before);

    element.SetTurn(0);
    element.SetOffsets({5, 6}, {-7, -8});
    EXPECT_EQ(element.LowOffset(), Vec2(5, 6));
    EXPECT_EQ(element.HighOffset(), Vec2(-7, -8));
}

TEST_F(ElementTest, FollowsItsParentAndTheScreen) {
    Element& parent = Element::Create("parent", &root);
    parent.SetPlace({.position = {100, 0}, .size = {400, 200}, .scale = {0.5f, 0.5f}, .turn = 90});
    Element& child = Element::Create("child", &parent.Object());
    child.Stretch(10);
    EXPECT_EQ(child.RectSize(), Vec2(380, 180));
    Vec2 corner = child.PointTo(parent, {-190, -90});
    EXPECT_NEAR(corner.x, -190, 0.01f);
    Vec2 point(33, -12), back = child.FromScreen(child.ToScreen(point));
    EXPECT_NEAR(back.x, 33, 0.01f);
    EXPECT_NEAR(back.y, -12, 0.01f);

    struct {
        IVec2 screen;
        float scale;
    } cases[] = {{{3840, 2160}, 2}, {{1920, 1200}, 1.0541f}, {{1280, 720}, 0.6667f}};
    for (auto& c : cases) {
        Window::SetSize(c.screen);
        EXPECT_NEAR(canvas.ScaleFactor(), c.scale, 1e-3f);
        EXPECT_NEAR(canvas.Size().x * canvas.ScaleFactor(), float(c.screen.x), 0.1f);
    }
}

TEST_F(ElementTest, StacksArrangeTheirChildren) {
    Element& list = Element::Create("list", &root);
    list.SetTopLeft(0, 0, 300, 10);
    auto& stack = list.Object().Add<Stack>();
    stack.spacing = {10, 6};
    std::vector<Element*> rows;
    for (int i = 0; i < 4; i++) {
        rows.push_back(&Element::Create("row", &list.Object()));
        rows.back()->SetHeight(40);
    }
    rows[1]->Object().SetActive(false);
    stack.Arrange();
    ExpectNear(On(*rows[2]), {0, 1080 - 86, 300, 1080 - 46});
    EXPECT_EQ(list.RectSize().y, 132);

    rows[1]->Object().SetActive(true);
    stack.columns = 3;
    stack.cell = {90, 50};
    Run();
    ExpectNear(On(*rows[2]), {200, 1030, 290, 1080});
    ExpectNear(On(*rows[3]), {0, 974, 90, 1024});
}
