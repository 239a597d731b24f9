#include "screens/crew/VaelTalk.h"
#include "AtHome.h"
#include "Readable.h"
#include "TestGame.h"
#include "engine/ui/Text.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "screens/hud/notice/VaelHudNotice.h"
#include "services/crew/VaelOnline.h"
#include "ui/screen/Screen.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

class Talk : public testing::Test {
protected:
    Talk() {
        VaelOnline::Rename("Anna");
        VaelTalk::Create();
        game.Frames(2);
    }
    ~Talk() override { talk().Object().DestroyNow(); }

    VaelTalk& talk() { return *FindFirst<VaelTalk>(); }
    void Type(std::string_view words) {
        Input::TypeText(words);
        game.Frames(2);
    }
    void Say(std::string_view words) {
        game.Press(Key::Enter);
        Type(words);
        game.Press(Key::Enter);
        game.Seconds(1);
    }

    TestGame game;
};

TEST_F(Talk, ALineIsTypedAndShown) {
    DVec3 before = game.Position();
    game.Press(Key::Enter);
    ASSERT_TRUE(talk().Typing());
    game.Hold(Key::W);
    game.Seconds(1);
    game.LetGo(Key::W);
    EXPECT_LT(Distance(before, game.Position()), 0.1) << "the player walked while they wrote";
    Type("who took my <b>brooom");
    Input::TypeCharacter(8);
    Input::TypeCharacter(8);
    Type("m世");
    Input::TypeCharacter(8);
    Type("مَ"); // no font has these letters
    game.Press(Key::Enter);
    EXPECT_FALSE(talk().Typing());
    EXPECT_FALSE(VaelInput::Typing());
    // Tags that players type are shown as typed.
    EXPECT_THAT(talk().Lines(), ElementsAre("<b><color=#FFCC61>Anna</color></b>  who took my <\u200b"
                                            "b>broom"));
    game.Seconds(11);
    EXPECT_TRUE(talk().Lines().empty());
    game.Press(Key::Enter);
    EXPECT_EQ(talk().Lines().size(), 1u) << "who writes sees what was said before";
}

TEST_F(Talk, NothingIsSaidByMistake) {
    game.Press(Key::Enter);
    Type("secret");
    game.Press(Key::Escape);
    EXPECT_FALSE(talk().Typing());
    EXPECT_EQ(Screen::Topmost(), nullptr) << "the key that ended the line opened a menu";
    game.Press(Key::Enter);
    Type("  ");
    game.Press(Key::Enter);
    game.Press(Key::Enter);
    Type("one");
    game.Press(Key::Enter);
    game.Press(Key::Enter);
    Type("too quick");
    game.Press(Key::Enter);
    EXPECT_THAT(talk().Lines(), ElementsAre(EndsWith("  one")));

    auto& screen = game.Player().Object().GetOrAdd<TestScreen>();
    screen.Open();
    game.Frames(3);
    game.Press(Key::Enter);
    EXPECT_FALSE(talk().Typing()) << "an open screen has the keys";
    screen.Close();
    game.Frames(3);
    game.Press(Key::Enter);
    ASSERT_TRUE(talk().Typing());
    screen.Open();
    game.Frames(2);
    EXPECT_FALSE(talk().Typing());
    EXPECT_FALSE(VaelInput::Typing()) << "the screen's keys would be dead";
    screen.Close();
    game.Frames(3);
}

TEST_F(Talk, EarlierLinesComeBack) {
    game.Press(Key::Enter);
    game.Press(Key::Up);
    EXPECT_EQ(talk().Typed(), "");
    game.Press(Key::Escape);
    Say("one");
    Say("two");
    Say("two");
    game.Press(Key::Enter);
    Type("thr");
    std::string seen;
    for (Key key : {Key::Down, Key::Up, Key::Up, Key::Up, Key::Down, Key::Down, Key::Down}) {
        game.Press(key);
        seen += talk().Typed() + " ";
    }
    EXPECT_EQ(seen, "thr two one one two thr thr ");
    Type(std::string(200, 'x'));
    EXPECT_EQ(talk().Typed().size(), 120u);
}

TEST_F(Talk, RowsStandAboveTheDisplayAndFade) {
    for (int i = 0; i < 12; i++) VaelTalk::Heard("Ben", i == 5 ? std::string(120, 'w') : std::to_string(i));
    game.Frames(2);
    EXPECT_EQ(talk().Lines().size(), 6u);
    game.Press(Key::Enter);
    ASSERT_EQ(talk().Lines().size(), 10u);
    EXPECT_THAT(talk().Lines()[0], EndsWith("  11"));

    std::vector<Text*> texts = readable::TextsOf(talk().Object());
    ASSERT_EQ(texts.size(), 11u); // including the one being typed
    readable::Expect(texts, "chat");
    auto rect = [](SceneObject& object) {
        auto& element = *object.Get<Element>();
        engine::Rect own = element.Rect();
        Vec2 low = element.ToScreen({own.x, own.y}), high = element.ToScreen({own.Right(), own.Top()});
        return engine::Rect{low.x, low.y, high.x - low.x, high.y - low.y};
    };
    auto lowest = [&] {
        float low = 1e9f;
        for (Text* text : texts) low = std::min(low, rect(text->Object()).y);
        return low;
    };
    engine::Rect card = rect(*game.Player().Object().FindDeep("Dust inventory"));
    EXPECT_GT(lowest(), card.Top());
    EXPECT_LT(lowest(), card.Top() + 40);
    VaelHudNotice& notice = *VaelHudNotice::For(game.Player());
    notice.Show(std::string(70, 'w'), 5);
    game.Seconds(1);
    EXPECT_GT(lowest(), rect(notice.Object()).Top()) << "a long notice reaches into the lines";

    game.Press(Key::Escape);
    game.Press(Key::F5);
    EXPECT_TRUE(talk().Lines().empty()) << "the player wants a clear view";
    game.Press(Key::F5);
}

TEST_F(Talk, FriendsAreReadAtTheChessTable) {
    auto& player = *game.Player().Object().Get<VaelLoungePlayer>();
    player.Take(*AtHome<VaelGameLounge>().SpotOf(VaelLoungeSpot::Kind::ChessWhite));
    game.Frames(60);
    VaelTalk::Heard("Ben", "your move");
    game.Frames(2);
    EXPECT_THAT(talk().Lines(), ElementsAre(EndsWith("  your move")));
    player.Leave();
    game.Frames(60);
}

} // namespace
