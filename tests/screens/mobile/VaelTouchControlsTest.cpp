#include "screens/mobile/VaelTouchControls.h"
#include "Readable.h"
#include "engine/core/Application.h"
#include "engine/platform/Window.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Text.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/tools/SweepingGame.h"
#include "play/tools/belt/VaelToolSlotPointer.h"
#include "play/vehicles/TestVehicle.h"
#include "rules/building/StructureKinds.h"
#include "screens/TestTheme.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/mobile/AdvertCurtain.h"
#include "services/mobile/TarvikServices.h"
#include "services/text/VaelLoc.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"

#include <gtest/gtest.h>

namespace {

/// The game as played with fingers.
struct TouchGame : SweepingGame {
    explicit TouchGame(const VaelUiTheme& theme = {}) {
        UseTheme(theme);
        Window::SetSize({1920, 1080});
        Application::Facts().edition = Edition::Mobile;
        VaelTouchControls::Boot();
        Frames(5);
    }
    ~TouchGame() {
        controls().Object().DestroyNow();
        Application::Facts().edition = Edition::Desktop;
        UseTheme({});
        Frames(2);
    }
    static VaelTouchControls& controls() { return *FindFirst<VaelTouchControls>(); }

    /// The middle of the button with this text.
    static Vec2 At(std::string_view word) {
        for (TouchButton* button : controls().Object().AllInChildren<TouchButton>(false)) {
            if (button->Object().InChildren<Text>()->GetText() == word)
                return button->Place().ToScreen(button->Place().Rect().Centre());
        }
        ADD_FAILURE() << "There is no " << word;
        return Vec2(0);
    }
    void Tap(std::string_view word) { Tap(At(word)); }
    void Tap(Vec2 place) {
        Touch(9, place);
        Frames(3);
        Lift(9, place);
        Frames(3);
    }
};

/// Runs with the usual arrangement of the touch buttons, and with the one that a theme can choose.
class TouchControls : public testing::TestWithParam<bool> {
protected:
    static VaelUiTheme Theme() {
        VaelUiTheme theme;
        if (!GetParam()) return theme;
        theme.hudMockupLayout = theme.hudOptionsList = true;
        theme.hudButtonFace = theme.hudStickBase = theme.hudStickKnob = Resources::Load<Sprite>("Touch disc");
        return theme;
    }
    TouchGame game{Theme()};
};

} // namespace

INSTANTIATE_TEST_SUITE_P(, TouchControls, testing::Bool());

TEST_P(TouchControls, TwoThumbsWalkLookAndClean) {
    VaelWalker& player = game.Player();
    EXPECT_TRUE(VaelTouchControls::Visible());
    DVec3 from = game.Position();
    Vec3 heading = player.Heading();
    game.Touch(1, {300, 300});
    game.Frames(2);
    game.Touch(1, {300, 460});
    game.Seconds(1);
    EXPECT_GT(Dot(Vec3(game.Position() - from), heading), 3);

    game.Touch(2, {1200, 600});
    game.Frames(1);
    game.Touch(2, {1400, 600});
    game.Frames(1);
    EXPECT_GT(Angle(heading, player.Heading()), 20) << "in the same frame";

    game.Tap("USE");
    game.Seconds(0.2);
    EXPECT_TRUE(VaelInput::Use.Held()) << "a tap goes on cleaning";
    game.Tap("USE");
    EXPECT_FALSE(VaelInput::Use.Held());
    game.Tap("USE");
    const auto& slot = *FindFirst<VaelToolSlotPointer>()->Object().Get<Element>();
    Vec2 belt = slot.ToScreen(slot.Rect().Centre());
    game.Touch(3, belt);
    game.Frames(3);
    game.Lift(3, belt);
    game.Frames(3);
    EXPECT_FALSE(VaelInput::Use.Held()) << "another tool doesn't begin by itself";

    game.Tap("MENU"); // the button is in the closed drawer, where nobody can hit it
    EXPECT_FALSE(Screen::Topmost());
    game.Tap("OPTIONS");
    game.Seconds(0.5);
    game.Tap("MENU");
    EXPECT_TRUE(VaelPauseMenu::AnyOpen());
    EXPECT_FALSE(VaelTouchControls::Visible());
    from = game.Position();
    Screen::Topmost()->Close();
    game.Seconds(0.5);
    EXPECT_LT(Distance(game.Position(), from), 0.3) << "the thumb must come down anew";
}

TEST_P(TouchControls, TheMenuOpensAmidBuilding) {
    game.Press(Key::Digit3); // the building tool
    ASSERT_TRUE(game.Player().Object().Get<VaelDepotBuilder>()->Place(structure::Foundation));
    game.Tap("OPTIONS");
    game.Seconds(0.5);
    game.Tap("MENU");
    EXPECT_TRUE(VaelPauseMenu::AnyOpen());
    while (Screen* top = Screen::Topmost()) top->Close();
}

TEST_P(TouchControls, ScreensWithoutAWayBackGetOne) {
    auto& screen = game.Player().Object().GetOrAdd<TestScreen>();
    screen.Open();
    game.Frames(5);
    game.Tap("BACK");
    game.Frames(5);
    EXPECT_FALSE(screen.IsOpen());
}

TEST_P(TouchControls, ButtonsAreNamedAfterWhatTheyDo) {
    game.At("CAPSULE");
    game.At("LOCK");
    EXPECT_EQ(VaelInput::Capsule.Label(), "CAPSULE");
    EXPECT_TRUE(VaelInput::GlyphForLabel("CAPSULE"));
    game.Press(Key::Digit3); // the building tool
    game.At("REMOVE");
    game.At("BUILD");
    game.At("UNDO");
    VaelLoc::Choose("german");
    game.Frames(5);
    EXPECT_TRUE(VaelInput::GlyphForLabel(VaelInput::Capsule.Label()));
    EXPECT_TRUE(VaelInput::GlyphForLabel(VaelLoc::T("TAP")));
    VaelLoc::Choose(VaelLoc::English);
    game.Frames(5);
}

TEST(TarvikServices, AnAdvertHoldsTheGameAndGivesItBackAsItWas) {
    TouchGame game;
    AdvertCurtain::Boot();
    game.Hold(Key::W);
    game.Seconds(1);
    TarvikServices::BeginFullscreen();
    game.Frames(5);
    DVec3 place = game.Position();
    game.Seconds(1);
    EXPECT_LT(Distance(game.Position(), place), 0.1);
    EXPECT_FALSE(VaelTouchControls::Visible());
    game.Press(Key::Escape);
    EXPECT_FALSE(VaelPauseMenu::AnyOpen());

    TarvikServices::EndFullscreen();
    TarvikServices::EndFullscreen();
    game.Seconds(1);
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_GT(Distance(game.Position(), place), 1);
    game.LetGo(Key::W);

    int rewards = 0;
    auto reward = TarvikServices::Once([&] { rewards++; });
    reward();
    reward();
    EXPECT_EQ(rewards, 1);
    FindFirst<AdvertCurtain>()->Object().DestroyNow();
}

TEST_P(TouchControls, NothingCoversOrCutsWhatCanBeRead) {
    game.Restart(); // builds the display anew, now for the mobile edition
    game.World().money.SetTeamDollars(Decimal("-999999.99"));
    game.World().upgrades.SetTreeLevels("local", {{"gear.belt", 4}});
    auto& builder = *game.Player().Object().Get<VaelDepotBuilder>();
    TestVehicle vehicle(game, VaelPrototypeCatalog::RideOnSweeper);
    for (const char* language : {"english", "german", "japanese", "russian"}) {
        VaelLoc::Choose(language);
        for (IVec2 size : {IVec2(1280, 720), IVec2(2400, 1080), IVec2(1600, 1200), IVec2(844, 390)}) {
            Window::SetSize(size);
            game.Frames(5);
            auto check = [&](const char* when) {
                game.Seconds(0.5);
                auto texts = readable::TextsOf(game.Player().Object());
                std::erase_if(texts,
                              [](Text* text) { return !text->GetElement().GetCanvas()->Root().Shown(); });
                std::string where = Format("{}, {} x {}, {}: ", language, size.x, size.y, when);
                for (TouchButton* button : game.controls().Object().AllInChildren<TouchButton>(false)) {
                    const Text& word = *button->Object().InChildren<Text>();
                    if (!button->Running() || readable::Alpha(word) < 0.5f) continue;
                    const Element& place = button->Place();
                    const SceneObject* hit = EventSystem::ElementAt(place.ToScreen(place.Rect().Centre()));
                    EXPECT_TRUE(hit && hit->IsUnder(button->Object())) << where << word.GetText();
                    Vec2 low = place.ToScreen({place.Rect().x, place.Rect().y}),
                         high = place.ToScreen({place.Rect().Right(), place.Rect().Top()});
                    for (const Text* text : texts) {
                        Rect ink = readable::Ink(*text);
                        bool free =
                            ink.Right() < low.x || ink.x > high.x || ink.Top() < low.y || ink.y > high.y;
                        EXPECT_TRUE(free) << where << text->GetText() << " lies below a button";
                    }
                }
                for (Text* text : readable::TextsOf(game.controls().Object())) texts.push_back(text);
                EXPECT_GE(texts.size(), 12u);
                readable::Expect(texts, where);
            };
            check("on foot");
            Vec2 options = game.At(VaelLoc::T("OPTIONS"));
            game.Tap(options);
            check("options");
            game.Tap(options);
            game.Press(Key::Digit3);
            ASSERT_TRUE(builder.Place(structure::Foundation));
            check("building");
            game.Press(Key::Digit1);
            game.Player().Teleport(vehicle.Position() + DVec3(game.Player().Up()));
            ASSERT_TRUE(vehicle->Enter(game.Player()));
            check("driving");
            vehicle->Exit();
            game.Frames(5);
        }
    }
    VaelLoc::Choose(VaelLoc::English);
}
