#include "screens/hud/notice/VaelHudNotice.h"
#include "../../ui/ScreenTest.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"

namespace {

class VaelHudNoticeTest : public ScreenTest {
protected:
    std::string Texts() {
        std::string all;
        for (Text* text : notice.Object().AllInChildren<Text>()) all += text->GetText() + "|";
        return all;
    }
    float Alpha() { return notice.Object().Get<Group>()->Alpha(); }

    VaelHudNotice& notice = VaelHudNotice::Create(root.Add<Canvas>());
};

TEST_F(VaelHudNoticeTest, StaysUpWhileItIsRepeated) {
    for (int frame = 0; frame < 120; frame++) {
        notice.Show("No room here", 0.5f);
        Run();
        if (frame > 12) ASSERT_EQ(Alpha(), 1) << frame;
    }
    Seconds(0.3f);
    EXPECT_GT(Alpha(), 0);
    EXPECT_LT(Alpha(), 1);
    Seconds(0.3f);
    EXPECT_EQ(Alpha(), 0);
}

TEST_F(VaelHudNoticeTest, AnotherLineTakesItsPlaceAtOnce) {
    notice.Show("A long hint", 9);
    Seconds(1);
    notice.Show({.text = "Broom", .label = "FULL", .key = "Q", .keyLabel = "Pack capsule", .isWarning = true},
                1);
    Run();
    EXPECT_EQ(Texts(), "FULL|Broom|Q|Pack capsule|");
    EXPECT_EQ(Alpha(), 1);
    Seconds(1);
    EXPECT_FALSE(notice.Showing());

    notice.Show({.key = "Q"}, 1);
    EXPECT_FALSE(notice.Showing()) << "a key alone says nothing";
    notice.Show("Hint", 9);
    Seconds(1);
    notice.Hide();
    Seconds(0.4f);
    EXPECT_EQ(Alpha(), 0);
}

} // namespace
