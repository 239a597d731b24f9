#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "screens/economy/ShopKit.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "screens/onboarding/manual/VaelHowToPlayContent.h"
#include "services/text/VaelLoc.h"

#include <gtest/gtest.h>

namespace {

/// The pages of the field manual, laid out one at a time.
class FieldManual : public testing::Test {
protected:
    FieldManual() {
        TestGame::StartFresh();
        paper = SceneObject::Create("paper");
        paper->Add<Canvas>().SetInWorld(true);
        paper->Get<Element>()->SetSize({VaelHowToPlayPages::Width, VaelHowToPlayPages::Height});
    }
    ~FieldManual() override {
        paper->DestroyNow();
        VaelLoc::ResetState();
    }

    template <class F> void ForEachText(F&& see) {
        for (int page = 0; page < int(VaelHowToPlayContent::Pages().size()); page++) {
            Element& sheet = VaelHowToPlayPages::Set(*paper, page);
            for (Text* text : sheet.Object().AllInChildren<Text>()) see(page, sheet, *text);
            sheet.Object().DestroyNow();
        }
    }
    std::string AllWords() {
        std::string words;
        ForEachText([&](int, Element&, Text& text) { words += text.GetText() + "\n"; });
        return words;
    }

    Ref<SceneObject> paper;
};

TEST_F(FieldManual, NothingSticksOutOfItsPageInAnyLanguage) {
    for (const VaelLoc::Language& language : VaelLoc::Languages) {
        VaelLoc::Choose(language.code);
        ForEachText([&](int page, Element& sheet, Text& text) {
            engine::Rect rect = text.GetElement().Rect(), whole = sheet.Rect();
            for (Vec2 corner : {Vec2(rect.x, rect.y), Vec2(rect.x + rect.width, rect.y + rect.height)}) {
                Vec2 at = text.GetElement().PointTo(sheet, corner) - Vec2(whole.x, whole.y);
                EXPECT_TRUE(at.x > 0 && at.x < whole.width && at.y > 0 && at.y < whole.height)
                    << language.code << ", page " << page << ": " << text.GetText();
            }
            EXPECT_LT(text.Layout().ink.width, rect.width * 1.01f) // handwriting sticks out a little
                << language.code << ", page " << page << ", too wide: " << text.GetText();
        });
    }
}

TEST_F(FieldManual, DrawsKeysInHandwrittenSentencesWhereTheyAreNamed) {
    for (const VaelLoc::Language& language : VaelLoc::Languages) {
        VaelLoc::Choose(language.code);
        int keys = 0;
        ForEachText([&](int page, Element&, Text& text) {
            EXPECT_EQ(text.GetText().find("<key>"), std::string::npos) << language.code << ", page " << page;
            for (SceneObject* child : text.Object().Children()) {
                const Element& key = *child->Get<Element>();
                Vec2 middle = key.PointTo(text.GetElement(), key.Rect().Centre());
                engine::Rect rect = text.GetElement().Rect();
                EXPECT_TRUE(rect.Contains(middle)) << language.code << ", page " << page;
                middle -= Vec2(rect.x, rect.Top());
                for (const TextLayout::Character& letter : text.Layout().characters) {
                    bool besideIt = middle.x < letter.origin.x || middle.x > letter.origin.x + letter.advance;
                    EXPECT_TRUE(besideIt || middle.y < letter.bottom || middle.y > letter.top)
                        << language.code << ", page " << page << ": " << text.GetText();
                }
                keys++;
            }
        });
        EXPECT_EQ(keys, 5) << language.code; // G, W, S, A and D
    }
}

TEST_F(FieldManual, NamesKeysOfTheDeviceInHandAndPricesOfTheWall) {
    std::string words = AllWords();
    EXPECT_NE(words.find("LMB"), words.npos);
    for (const VaelToolOffer& offer : GameCatalog()->tools) {
        std::string price = shop_text::Price(Decimal(offer.purchaseDollars));
        if (offer.purchaseDollars) EXPECT_NE(words.find(price), words.npos) << offer.tool->toolId;
    }
    int pad = Input::AddGamepad("Test pad", "Xbox");
    Input::SetGamepad(pad, GamepadState().Press(PadButton::South));
    Frame::Run(1 / 60.0);
    ASSERT_TRUE(VaelInput::UsingGamepad());
    words = AllWords();
    Input::RemoveGamepad(pad);
    for (const char* key : {"LMB", "RMB", "WHEEL", "MOUSE"}) EXPECT_EQ(words.find(key), words.npos) << key;

    Application::Facts().edition = Edition::Mobile;
    Frame::Run(1 / 60.0);
    words = AllWords();
    Application::Facts().edition = Edition::Desktop;
    // On a touch screen, buttons have different names on foot, while building and at the wheel.
    for (const char* key : {"INTERACT", "BUILD", "RAISE", "CRUISE"})
        EXPECT_NE(words.find(key), words.npos) << key;
    EXPECT_EQ(words.find("LMB"), words.npos);
}

TEST_F(FieldManual, KeepsItsPagesUntilTheyArePrintedInAnotherLanguage) {
    VaelHowToPlayPages pages(*paper);
    auto print = [&] {
        while (pages.Step(0, 1)) Frame::Run(1 / 60.0);
    };
    print();
    VaelLoc::Choose("german");
    EXPECT_TRUE(pages.Step(0, 1));
    for (int page = VaelHowToPlayPages::Cover; page < int(VaelHowToPlayContent::Pages().size()); page++)
        EXPECT_TRUE(pages.Get(page)) << page;
    print();
    pages.Release();
    EXPECT_FALSE(pages.Get(0));
}

TEST(FieldManualScreen, OpensAndClosesOnOneKeyAndGivesThePlayerBack) {
    TestGame game;
    auto& manual = *game.Player().Object().Get<VaelHowToPlay>();
    game.Press(Key::H);
    ASSERT_TRUE(manual.IsOpen());
    EXPECT_EQ(manual.Spread(), 0);
    EXPECT_FALSE(game.Player().MayMove());
    for (auto [key, spread] : {std::pair(Key::Digit3, 4),
                               {Key::D, 5},
                               {Key::A, 4},
                               {Key::End, 11},
                               {Key::D, 11},
                               {Key::Home, 1}}) {
        game.Press(key);
        EXPECT_EQ(manual.Spread(), spread);
    }
    for (int part = 0; part < 8; part++) {
        Input::Scroll({0, -1 / 8.0f});
        game.Frames(3);
    }
    EXPECT_EQ(manual.Spread(), 2) << "a slow notch of a fine wheel";
    EXPECT_TRUE(game.Await([&] { return !manual.Printing(); }));
    game.Press(Key::H);
    EXPECT_FALSE(manual.IsOpen());
    EXPECT_TRUE(game.Player().MayMove());
}

TEST(FieldManualScreen, OpensAgainWithoutABlackFrame) {
    TestGame game;
    for (int time = 0; time < 2; time++) {
        Input::Tap(Key::H);
        game.Frames(1);
        ASSERT_TRUE(game.Player().Object().Get<VaelHowToPlay>()->IsOpen());
        ForEachRunning<Camera>([](const Camera& camera) {
            EXPECT_TRUE(camera.main || camera.target) << "it draws over the game";
        });
        game.Seconds(1);
        // Closes the manual, and waits until it has been put away.
        game.Press(Key::H);
        game.Seconds(2);
    }
}

} // namespace
