#include "TestGame.h"
#include "engine/core/Files.h"
#include "engine/platform/Window.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "screens/menus/StartScreen.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/session/IPrelude.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "world/player/HeldContract.h"
#include "world/save/VaelSaveSlots.h"

#include <gtest/gtest.h>

namespace {

/// A player in the main menu who presses START GAME for a slot without a world.
class NewHire : public testing::Test {
protected:
    NewHire() {
        TestGame::StartFresh();
        Scenes::UnloadAll();
        files::Delete(VaelSaveSlots::Folder());
        VaelSaveSlots::SetActive(1);
        Window::SetSize({1920, 1080});
        Input::Reset();
        Scenes::LoadNow(VaelSession::MenuScene);
        Seconds(0.5);
        Start();
    }
    ~NewHire() override {
        Scenes::UnloadAll();
        Input::Reset();
        Window::SetSize({1920, 1080});
        files::Delete(VaelSaveSlots::Folder());
    }

    void Frames(int count = 1) {
        for (int i = 0; i < count; i++) Frame::Run(1 / 60.0);
    }
    void Seconds(double seconds) { Frames(int(seconds * 60 + 0.5)); }
    void Tap(Key key) {
        Input::Tap(key);
        Frames(15);
    }
    void Start() {
        if (!dynamic_cast<StartScreen*>(Screen::Topmost())) {
            Tap(Key::Enter);
            Seconds(0.5);
        }
        Tap(Key::Enter);
    }
    static VaelNewHire* Shown() { return dynamic_cast<VaelNewHire*>(Screen::Topmost()); }
    static VaelContractClipboard& Clipboard() { return *Shown()->Clipboard(); }

    void Click(Vec2 pixel) {
        Input::MoveMouse(pixel, Vec2(5));
        Frames(2);
        Input::SetMouseButton(MouseButton::Left, true);
        Frames();
        Input::SetMouseButton(MouseButton::Left, false);
        Frames(2);
    }
    void Click(std::string_view words) {
        for (Text* text : Screen::Topmost()->Object().AllInChildren<Text>(false)) {
            Element& element = text->GetElement();
            if (text->GetText() == words) return Click(element.ToScreen(element.Rect().Centre()));
        }
        FAIL() << words;
    }
    /// Skips the slides, and turns to the page that is signed.
    void GoToLine() {
        ASSERT_TRUE(Shown());
        Click("SKIP INTRO  ›");
        for (int i = 0; i < 600 && !Shown()->Clipboard(); i++) Frames();
        ASSERT_TRUE(Shown()->Clipboard());
        Seconds(1);
        for (int i = 0; i < 10 && !Clipboard().OnLastPage(); i++) Tap(Key::D);
        Seconds(1);
        ASSERT_TRUE(Clipboard().OnLastPage());
        EXPECT_FALSE(Clipboard().Turning());
    }
    /// Returns the pixel that shows a point of the signature field. `units` counts right and down from the
    /// field's upper left corner.
    static Vec2 InField(Vec2 units) {
        engine::Rect area = Clipboard().pages.SignArea();
        Vec2 page =
            (Vec2(area.x, area.y) + units) / Vec2(VaelContractPages::Width, VaelContractPages::Height);
        Vec3 board((page.x - 0.5f) * clipboard::PaperWidth, 0,
                   clipboard::PaperTop - page.y * clipboard::PaperHeight);
        return Clipboard().Seen(board) * Canvas::ScreenSize();
    }
    void Draw(std::initializer_list<Vec2> line) {
        Input::MoveMouse(InField(*line.begin()), Vec2(5));
        Frames(2);
        Input::SetMouseButton(MouseButton::Left, true);
        Frames();
        for (Vec2 to : line) {
            Input::MoveMouse(InField(to), Vec2(5));
            Frames(2);
        }
        Input::SetMouseButton(MouseButton::Left, false);
        Frames(2);
    }
};

TEST_F(NewHire, SignsWithTheMouseAndPlays) {
    GoToLine();
    Click("SIGN & BEGIN SHIFT");
    Seconds(2);
    EXPECT_FALSE(HeldContract::HeldFor(1)) << "nobody signed yet";
    Draw({{60, 120}, {100, 30}, {130, 120}});
    Draw({{150, 80}, {260, 90}});
    EXPECT_GT(Clipboard().pages.Ink().InkLength(), 250);
    Click("SIGN & BEGIN SHIFT");
    Seconds(1.4);
    auto held = HeldContract::Take(1);
    ASSERT_TRUE(held);
    EXPECT_FALSE(held->declined);
    EXPECT_GT(held->signature.size(), 10u);
    EXPECT_TRUE(VaelSession::Loading());
    EXPECT_TRUE(VaelNewHire::Active()) << "the menu would blink up before the loading screen";
}

TEST_F(NewHire, ThePadsMenuButtonLeadsPastTheSlidesNotOut) {
    int pad = Input::AddGamepad("Test pad", "Xbox");
    for (int i = 0; i < 2; i++) {
        Input::SetGamepad(pad, GamepadState().Press(PadButton::Start));
        Frames(3);
        Input::SetGamepad(pad, {});
        Seconds(2);
        ASSERT_TRUE(Shown() && Shown()->Clipboard());
    }
    Input::RemoveGamepad(pad);
}

TEST_F(NewHire, DeclinesWithThePadAndPlaysAllTheSame) {
    GoToLine();
    Draw({{60, 120}, {100, 60}});
    float ink = Clipboard().pages.Ink().InkLength();
    EXPECT_GT(ink, 0);
    int pad = Input::AddGamepad("Test pad", "Xbox");
    GamepadState writes;
    writes.rightTrigger = 1;
    writes.leftStick = {1, 0};
    Input::SetGamepad(pad, writes);
    Seconds(1);
    EXPECT_GT(Clipboard().pages.Ink().InkLength(), ink + 200)
        << "another device goes on with what was written";
    Input::SetGamepad(pad, GamepadState().Press(PadButton::North));
    Frames();
    Input::SetGamepad(pad, {});
    Seconds(1.4);
    Input::RemoveGamepad(pad);
    ASSERT_TRUE(HeldContract::HeldFor(1));
    EXPECT_TRUE(HeldContract::Take(1)->declined);
    EXPECT_TRUE(VaelSession::Loading());
}

TEST_F(NewHire, SignsWithAFingerWhichTurnsNoPageThen) {
    GoToLine();
    for (float x = 60; x <= 600; x += 60) {
        Input::SetTouch(1, true, InField({x, 120}));
        Frames();
    }
    Input::SetTouch(1, false, InField({600, 120}));
    Frames(3);
    EXPECT_GT(Clipboard().pages.Ink().InkLength(), 400);
    EXPECT_TRUE(Clipboard().OnLastPage());
    // A swipe to the right above the signature field turns back one page.
    Vec2 from = InField({100, -400}), to = InField({600, -400});
    Input::SetTouch(1, true, from);
    Frames(2);
    Input::SetTouch(1, true, to);
    Frames(2);
    Input::SetTouch(1, false, to);
    Frames(3);
    EXPECT_FALSE(Clipboard().OnLastPage());
}

TEST_F(NewHire, ThinksBetterOfItAndIsAskedAgain) {
    ASSERT_TRUE(Shown());
    Tap(Key::Escape);
    Seconds(0.5);
    EXPECT_FALSE(VaelNewHire::Active());
    EXPECT_FALSE(HeldContract::HeldFor(1));
    EXPECT_FALSE(VaelSession::Loading());
    Tap(Key::Down);
    Start();
    EXPECT_TRUE(Shown());
    EXPECT_EQ(VaelSaveSlots::Active(), 1) << "the second slot isn't played yet";
}

TEST_F(NewHire, IsNotAskedForAWorldThatIsThere) {
    Tap(Key::Escape);
    Seconds(0.5);
    VaelSaveSlots::Record(1, {.dollars = 5, .regions = 1, .playSeconds = 60});
    Start();
    EXPECT_FALSE(VaelNewHire::Active());
    EXPECT_TRUE(VaelSession::Loading());
}

/// Stands for a friend's world that is still being fetched. The loading screen steps aside until the player
/// has signed or declined the contract.
struct SignedFirst final : IPrelude {
    bool cancelled = false;
    float Progress() const override { return 0.5f; }
    bool Ready() const override { return false; }
    bool Failed() const override { return cancelled; }
    bool Aside() const override { return !cancelled && !HeldContract::HeldFor(HeldContract::Crew); }
    void Cancel() override { cancelled = true; }
};

TEST_F(NewHire, SignsOnceMoreForAFriendsMoon) {
    Tap(Key::Escape);
    Seconds(0.5);
    auto friends = std::make_shared<SignedFirst>();
    ASSERT_TRUE(VaelSession::JoinCrewShift(friends));
    Seconds(2);
    GoToLine();
    Draw({{60, 120}, {100, 30}, {230, 120}});
    Click("SIGN & BEGIN SHIFT");
    Seconds(2);
    EXPECT_TRUE(HeldContract::Take(HeldContract::Crew));
    EXPECT_FALSE(friends->cancelled);
    EXPECT_FALSE(Shown()) << "the loading screen lies over it again";
    friends->Cancel();
    Seconds(2);
    EXPECT_FALSE(VaelNewHire::Active()) << "the friend has left";
}

TEST_F(NewHire, LeavesTheCrewWithTheContract) {
    Tap(Key::Escape);
    Seconds(0.5);
    auto friends = std::make_shared<SignedFirst>();
    ASSERT_TRUE(VaelSession::JoinCrewShift(friends));
    Seconds(2);
    ASSERT_TRUE(Shown());
    Tap(Key::Escape);
    Seconds(1.5);
    EXPECT_TRUE(friends->cancelled);
    EXPECT_FALSE(VaelSession::Loading());
    Start();
    EXPECT_TRUE(Shown()) << "the menu works as before";
}

// A player in no hurry sees each slide for a while, and then the contract, without pressing anything.
TEST_F(NewHire, ReadsAllSlidesWithoutAPress) {
    double seconds = 0;
    for (; seconds < 60 && !Shown()->Clipboard(); seconds += 0.1) Seconds(0.1);
    EXPECT_GT(seconds, 15);
    EXPECT_LT(seconds, 50);
}

TEST_F(NewHire, ReadsEveryPageInEveryLanguage) {
    for (const VaelLoc::Language& language : VaelLoc::Languages) {
        VaelLoc::Choose(language.code);
        Ref<SceneObject> stage = SceneObject::Create("stage");
        VaelContractPages pages(*stage, ContractText::Parse(ContractWords::Contract()), "Sweeper <b>9");
        EXPECT_LE(pages.Count(), 4) << language.code;
        for (int i = 0; i < 1000 && !pages.Printed(); i++) {
            pages.Step();
            Frames();
            for (Text* text : stage->AllInChildren<Text>(false)) {
                const Element &place = text->GetElement(),
                              &page = *place.GetCanvas()->Object().Get<Element>();
                EXPECT_FALSE(text->Layout().cut) << language.code << ": " << text->GetText();
                EXPECT_LT(text->Layout().ink.width, place.Rect().width * 1.01f)
                    << language.code << ", too wide: " << text->GetText();
                EXPECT_GE(place.PointTo(page, {0, place.Rect().y}).y, page.Rect().y) << text->GetText();
            }
        }
        EXPECT_TRUE(pages.Printed());
        stage->DestroyNow();
    }
    VaelLoc::Choose(VaelLoc::English);
}

TEST_F(NewHire, HasALineToSignWhateverTheTextSays) {
    SceneObject& stage = SceneObject::Create("stage");
    std::string longText = "**A b**\nx\n**1. Clause**\n", word = "A very long clause about dust. ";
    for (int i = 0; i < 60; i++) longText += "- " + word + word + word + "\n";
    for (const std::string& text :
         {std::string(), std::string("one\ntwo"), longText, longText + "**Heading**\nlast"}) {
        VaelContractPages pages(stage, ContractText::Parse(text), "");
        EXPECT_LT(pages.SignArea().Top(), VaelContractPages::Height - 116);
        EXPECT_EQ(pages.Count(), int(pages.Pages().size()));
        size_t blocks = 0;
        for (size_t i = 0; i < pages.Pages().size(); i++) {
            blocks += pages.Pages()[i].size();
            EXPECT_TRUE(i + 1 == pages.Pages().size() || !pages.Pages()[i].empty());
        }
        EXPECT_EQ(blocks, ContractText::Parse(text).blocks.size());
    }
}

} // namespace
