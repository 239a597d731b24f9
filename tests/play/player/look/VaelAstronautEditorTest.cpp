#include "play/player/look/VaelAstronautEditor.h"
#include "ui/ScreenTest.h"

namespace {

class VaelAstronautEditorTest : public ScreenTest {
protected:
    VaelAstronautEditorTest() {
        VaelWorkshopKit kit;
        editor.Build(
            kit, kit.Plate(Stage(), "Look", 0, 0, VaelAstronautEditor::Width, VaelAstronautEditor::Height));
        editor.Open();
        VaelAstronautLook::LocalChanged().Add([this] { changes++; });
    }
    void Frames(int count) {
        for (int i = 0; i < count; i++) {
            Run();
            editor.Update();
        }
    }
    Slider& Channel(int index) { return *root.AllInChildren<Slider>()[size_t(index)]; }

    VaelAstronautEditor editor;
    int changes = 0;
};

TEST_F(VaelAstronautEditorTest, EachChangeShowsAtOnceAndTheLastOneIsSaved) {
    auto buttons = root.AllInChildren<Button>();
    Click(*buttons[3]->Object().Get<Element>());
    EXPECT_EQ(VaelAstronautLook::Local().eyes, 3);
    for (float value : {0.1f, 0.2f, 0.3f}) {
        Channel(0).SetValue(value);
        Frames(5);
    }
    int before = changes;
    Frames(20);
    EXPECT_EQ(changes, before) << "not yet";
    Frames(30);
    EXPECT_EQ(changes, before + 1);
    editor.Flush();
    EXPECT_EQ(changes, before + 1) << "nothing waits";
}

TEST_F(VaelAstronautEditorTest, AGreyKeepsItsHue) {
    Channel(0).SetValue(0.6f);
    Channel(2).SetValue(0);
    Channel(2).SetValue(1);
    Channel(1).SetValue(0);
    Channel(1).SetValue(0.8f);
    Vec3 hsv = VaelAstronautLook::Local().eyeColor.ToHsv();
    EXPECT_NEAR(hsv.x, 0.6f, 0.01f);
    EXPECT_NEAR(hsv.y, 0.8f, 0.01f);
    EXPECT_EQ(Channel(0).Value(), 0.6f);
}

} // namespace
