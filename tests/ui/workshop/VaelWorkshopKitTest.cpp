#include "ui/workshop/VaelWorkshopKit.h"
#include "engine/graphics/Texture.h"
#include "services/input/VaelInput.h"
#include "ui/workshop/VaelWorkshopButton.h"
#include "ui/workshop/VaelWorkshopPop.h"

#include "../ScreenTest.h"

namespace {

class VaelWorkshopKitTest : public ScreenTest {
protected:
    VaelWorkshopKit kit;
    Element& stage = Stage();
};

TEST_F(VaelWorkshopKitTest, ButtonsSoundActAndShowTheirState) {
    std::vector<std::string> order;
    kit.play = [&](VaelSound sound, float) {
        order.push_back(sound == VaelSound::UiClick ? "click" : "hover");
    };
    Button& button = kit.Button(stage, "Install", "E", 100, 100, 300, 60, [&] { order.push_back("action"); });
    auto& parts = *button.Object().Get<VaelWorkshopButton>();
    Element &cap = *parts.key, &label = parts.label->GetElement();
    EXPECT_EQ(label.Place().position.x, cap.Place().position.x + cap.Place().size.x + 14);
    EXPECT_NEAR(cap.Place().position.x, 300 - label.Place().position.x - label.Place().size.x, 0.01f)
        << "centred";

    Click(*button.Object().Get<Element>());
    EXPECT_EQ(order, (std::vector<std::string>{"hover", "click", "action"}));
    VaelWorkshopKit::SetButton(button, "Sold out", false);
    Click(*button.Object().Get<Element>());
    EXPECT_EQ(order.size(), 3u);
    EXPECT_EQ(parts.body->GetSprite(), VaelWorkshopKit::Sprite("dim"));
    VaelWorkshopKit::MarkButton(button, false);
    EXPECT_EQ(parts.body->GetSprite(), VaelWorkshopKit::Sprite("dim"));
    VaelWorkshopKit::SetButton(button, "Equip", true);
    EXPECT_EQ(parts.body->GetSprite(), VaelWorkshopKit::Sprite("key"));
    VaelWorkshopKit::SetButtonKey(button, "");
    EXPECT_FALSE(cap.Object().Active());
    EXPECT_NEAR(label.Place().position.x + label.Place().size.x / 2, 150, 0.01f);
}

TEST_F(VaelWorkshopKitTest, AClickMayBuildTheScreenAgain) {
    int builds = 0;
    std::function<void()> build = [&] {
        kit = VaelWorkshopKit();
        kit.Button(stage, "Build " + std::to_string(++builds), "", 100, 100, 300, 60, build);
        kit.KeyRow(stage, []() -> VaelWorkshopKit::Hints {
            return {{{"E", "F"}, "Use"}, {{"ESC"}, "Back"}};
        });
    };
    build();
    Run();
    Element& button = *stage.Object().Find("Button")->Get<Element>();
    size_t elements = root.AllInChildren<Element>().size();
    Click(button);
    Click(button);
    EXPECT_EQ(builds, 3);
    EXPECT_EQ(root.AllInChildren<Element>().size(), elements);
    EXPECT_EQ(button.Object().InChildren<Text>()->GetText(), "Build 3");
}

TEST_F(VaelWorkshopKitTest, KeyCapsShowThePictureForTheDeviceInUse) {
    Element& cap = kit.Keycap(stage, VaelInput::Interact.Label(), 100, 100);
    Text& label = *cap.Object().InChildren<Text>();
    auto picture = [&] {
        auto* icon = label.Object().InChildren<Image>(false);
        bool lettersToo = label.Enabled() || cap.Object().Get<Image>()->Enabled();
        return icon && !lettersToo ? icon->GetSprite()->texture : nullptr;
    };
    Run();
    EXPECT_EQ(picture(), VaelInput::KeyIcon("E"));
    int pad = Input::AddGamepad("Pad");
    Input::SetGamepad(pad, GamepadState().Press(PadButton::South));
    Run();
    label.SetText(VaelInput::Interact.Label());
    Run();
    EXPECT_EQ(picture(), VaelInput::Glyph(VaelInput::PadButton::Y));
    label.SetText("no key");
    Run();
    EXPECT_EQ(picture(), nullptr);
    EXPECT_TRUE(label.Enabled() && cap.Object().Get<Image>()->Enabled());
    Input::RemoveGamepad(pad);
}

TEST_F(VaelWorkshopKitTest, BarsPipsAndHeadlinesFollowTheirValues) {
    Image& fill = kit.Bar(stage, 0, 0, 300, 20, VaelWorkshopKit::Green());
    std::pair<float, float> widths[] = {{0.003f, 0}, {0.01f, 20}, {0.5f, 150}, {2, 300}, {NAN, 0}};
    for (auto [share, width] : widths) {
        VaelWorkshopKit::SetBar(&fill, share);
        EXPECT_EQ(fill.GetElement().RectSize().x, width) << share;
        EXPECT_EQ(fill.Enabled(), width > 0);
    }
    Element& row = kit.Pips(stage, 0, 40, 5);
    VaelWorkshopKit::SetPips(row, 2, 4);
    std::string shown;
    for (SceneObject* pip : row.Object().Children())
        shown += !pip->ActiveSelf()                                            ? ' '
                 : pip->Get<Image>()->GetColour() == VaelWorkshopKit::Orange() ? 'x'
                                                                               : '.';
    EXPECT_EQ(shown, "xx.. ");

    Text& head = kit.Head(stage, "", 0, 100, 300, 60, 60);
    VaelWorkshopKit::FitHead(&head, "Dust", 60, 30, 100);
    EXPECT_EQ(head.Style().size, 60);
    VaelWorkshopKit::FitHead(&head, "A headline of some length", 60, 20, 100);
    EXPECT_LE(head.PreferredWidth(), 300);
    VaelWorkshopKit::FitHead(&head, "A headline that nobody could ever fit into this narrow box", 60, 20,
                             100);
    EXPECT_EQ(head.Style().size, 20);
}

TEST_F(VaelWorkshopKitTest, WhatPopsIsAtRestAgainAfterAFifthOfASecond) {
    Element& element = kit.LiftRect(stage, 0, 0, 100, 100);
    auto& pop = element.Object().Add<VaelWorkshopPop>();
    pop.Pop();
    Seconds(0.1f);
    EXPECT_NEAR(element.Place().scale.x, 1.0225f, 0.001f);
    Seconds(0.1f);
    EXPECT_EQ(element.Place().scale.x, 1);
}

TEST(WorkshopSprites, ArePaintedOnceAndLookAsDescribed) {
    TestGame::StartFresh();
    struct Point {
        const char* sprite;
        Vec2 at;
        Colour colour;
        float alpha;
    };
    const Colour Orange = VaelWorkshopKit::Orange(), Dark = Colour::Bytes(30, 33, 39);
    const Point points[] = {{"stripes", {6, 3}, Orange, 1},
                            {"stripes", {12, 6}, Dark, 1},
                            {"stripes", {0.3f, 0.3f}, Orange, 0},
                            {"stripes", {0.3f, 8}, Orange, 1},
                            {"tag", {24.5f, 20.5f}, Orange, 0},
                            {"tag", {24.5f, 25.5f}, Orange, 1},
                            {"tag", {0.5f, 20.5f}, VaelWorkshopKit::Cream(), 0},
                            {"hud slot", {64, 64}, VaelWorkshopKit::HudDark(), 0.35f},
                            {"orange", {32, 4}, Colour::Bytes(156, 62, 11), 1},
                            {"pill", {0.5f, 0.5f}, Colour(), 0}};
    for (const Point& point : points) {
        auto sprite = VaelWorkshopKit::Sprite(point.sprite);
        EXPECT_EQ(sprite, VaelWorkshopKit::Sprite(point.sprite));
        const Texture& texture = *sprite->texture;
        float scale = sprite->texelsPerUnit / 100;
        auto texel = size_t(int(point.at.y * scale) * texture.Width() + int(point.at.x * scale)) * 4;
        auto bytes = reinterpret_cast<const uint8_t*>(texture.Texels().data()) + texel;
        auto where = testing::Message() << point.sprite << " at " << point.at.x << ", " << point.at.y;
        EXPECT_NEAR(bytes[3] / 255.0f, point.alpha, 0.01f) << where;
        Colour shown = Colour::Bytes(bytes[0], bytes[1], bytes[2]);
        EXPECT_LT(Distance(Vec3(shown.Vector()), Vec3(point.colour.Vector())), 0.02f) << where;
    }
    EXPECT_EQ(VaelWorkshopKit::Sprite("nothing"), nullptr);
}

} // namespace
