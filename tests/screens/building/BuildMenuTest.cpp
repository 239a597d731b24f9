#include "screens/building/BuildMenu.h"
#include "TestGame.h"
#include "rules/building/StructureKinds.h"

#include <gtest/gtest.h>

TEST(BuildMenu, TellsOfTheCardUnderThePointer) {
    TestGame game(true);
    auto& menu = *game.Player().Object().Get<BuildMenu>();
    menu.Open();
    menu.Show(2); // the category of logistics, whose first card is the belt
    game.Seconds(0.3);
    ASSERT_EQ(menu.Shown(), structure::Belt);
    for (int kind : {structure::Packager, structure::Merger, structure::Belt}) {
        const Element& card = *FindObject("Card " + std::to_string(kind))->Get<Element>();
        Vec2 pixel = card.ToScreen(card.Rect().Centre());
        Input::MoveMouse(pixel, pixel - Input::Mouse().position);
        game.Seconds(0.3);
        EXPECT_EQ(menu.Shown(), kind);
    }
    menu.Close();
    game.Frames(3);
}

TEST(BuildMenu, ShoulderButtonsGoRoundTheCategories) {
    TestGame game(true);
    auto& menu = *game.Player().Object().Get<BuildMenu>();
    menu.Open();
    menu.Show(0);
    game.Seconds(0.3);
    int pad = Input::AddGamepad("Test pad", "Xbox");
    for (auto [button, category] : {std::pair(PadButton::LeftShoulder, 5), {PadButton::RightShoulder, 0}}) {
        Input::SetGamepad(pad, GamepadState().Press(button));
        game.Frames(1);
        Input::SetGamepad(pad, {});
        game.Frames(2);
        EXPECT_EQ(menu.Category(), category);
    }
    Input::RemoveGamepad(pad);
    menu.Close();
    game.Frames(3);
}

TEST(BuildMenu, OpensWhereTheListWasLeft) {
    TestGame game(true);
    auto& menu = *game.Player().Object().Get<BuildMenu>();
    menu.Open();
    menu.Show(5); // the category of structures
    game.Seconds(0.3);
    auto& list = *FindObject("Catalog scroll")->Get<engine::ScrollView>();
    list.SetPosition(600);
    game.Frames(3);
    menu.Close();
    game.Frames(3);
    menu.Open();
    game.Seconds(0.3);
    EXPECT_NEAR(list.Position(), 600, 1);
    menu.Close();
    game.Frames(3);
}
