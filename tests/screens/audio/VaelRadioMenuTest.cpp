#include "screens/audio/VaelRadioMenu.h"
#include "Readable.h"
#include "TestGame.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScrollView.h"
#include "rules/audio/RadioTimeline.h"
#include "services/audio/VaelRadioCatalog.h"

#include <gtest/gtest.h>

namespace {

using Op = VaelRadioOp;

class RadioMenu : public testing::Test {
protected:
    RadioMenu() {
        menu.Open();
        game.Frames(3);
    }
    ~RadioMenu() override {
        menu.Close();
        game.Frames(12);
    }

    /// The button with this name in the queue's row for `entry`, counted from 0; null if there is none.
    Button* RowButton(int entry, std::string_view name) {
        std::string number = std::to_string(entry + 1);
        for (Button* button : menu.Object().FindDeep("Queue")->AllInChildren<Button>(false)) {
            if (button->Object().Name() != name) continue;
            for (Text* text : button->Object().Parent()->AllInChildren<Text>())
                if (text->GetText() == number) return button;
        }
        return nullptr;
    }

    TestGame game{true};
    VaelRadioMenu& menu = game.Player().Object().GetOrAdd<VaelRadioMenu>();
};

} // namespace

TEST_F(RadioMenu, TheKnobSeeksOnceItRests) {
    auto& knob = *menu.Object().FindDeep("Seek")->Get<Slider>();
    knob.Select();
    int before = menu.State().revision;
    for (float share : {0.2f, 0.4f, 0.6f}) {
        knob.SetValue(share);
        game.Frames(3);
    }
    EXPECT_EQ(menu.State().revision, before);
    game.Seconds(0.5);
    EXPECT_EQ(menu.State().revision, before + 1);
    float length = radio::Length(menu.State().queue[0].track);
    EXPECT_NEAR(menu.Moment().position, 0.6f * length, 2);
    game.Seconds(3);
    EXPECT_NEAR(knob.Value() * length, menu.Moment().position, 0.1) << "and goes on with the track";

    knob.SetValue(0.3f);
    game.Frames(1);
    menu.Close();
    EXPECT_EQ(menu.State().revision, before + 2) << "also when the window closes first";
    EXPECT_NEAR(menu.Moment().position, 0.3f * length, 2);
}

TEST_F(RadioMenu, AFullQueueIsWorkedToItsEnd) {
    while (menu.State().queue.size() < VaelRadioState::MaxQueue) menu.Do(Op::Add, 0, 0, 0, "dunes");
    auto& list = *menu.Object().FindDeep("Queue")->Get<ScrollView>();
    EXPECT_FALSE(RowButton(199, "Remove"));
    list.SetPosition(list.Range());
    game.Frames(2);
    ASSERT_TRUE(RowButton(199, "Remove"));
    int32_t last = menu.State().queue[199].uid, other = menu.State().queue[198].uid;
    RowButton(199, "Up")->Select();
    RowButton(199, "Up")->Click();
    EXPECT_EQ(menu.State().queue[198].uid, last);
    EXPECT_EQ(EventSystem::Selected(), &RowButton(198, "Up")->Object())
        << "whoever moves a track goes with it";
    RowButton(199, "Remove")->Click();
    EXPECT_EQ(radio::IndexOf(menu.State(), other), -1);
    game.Frames(2);
    EXPECT_TRUE(RowButton(198, "Remove"));
    EXPECT_FALSE(RowButton(199, "Remove"));
}

TEST_F(RadioMenu, ListsTellThatThereIsMore) {
    auto bar = [&](const char* card) {
        return menu.Object().FindDeep(card)->FindDeep("Scroll bar")->Active();
    };
    EXPECT_TRUE(bar("Library"));
    EXPECT_FALSE(bar("Up next"));
    for (int i = 0; i < 12; i++) menu.Do(Op::Add, 0, 0, 0, "dunes");
    game.Frames(2);
    EXPECT_TRUE(bar("Up next"));
}
