#include "../../ui/ScreenTest.h"
#include "engine/graphics/FrameContents.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "screens/hud/graphics/VaelHudFade.h"
#include "screens/hud/graphics/VaelHudProgressRing.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "ui/graphics/VaelHudPanel.h"

namespace {

class HudGraphicsTest : public ScreenTest {
protected:
    static constexpr int Order = 77; // by which `Area` recognises the test's canvas

    HudGraphicsTest() { root.Add<Canvas>().SetOrder(Order); }

    template <class T> T& Make(float width, float height) {
        SceneObject& object = VaelUiKey::Child<T>(root, T::TypeName).Object();
        object.template Get<Element>()->SetSize({width, height});
        return *object.template Get<T>();
    }
    /// The drawn area in square pixels; half-transparent pixels count half.
    float Area() {
        Run();
        float area = 0;
        for (const CanvasDraw& draw : FrameContents::Current().canvases) {
            if (draw.order != Order) continue;
            const CanvasMesh& mesh = *draw.mesh;
            for (size_t i = 0; i < mesh.indices.size(); i += 3) {
                const CanvasVertex *a = &mesh.vertices[mesh.indices[i]],
                                   *b = &mesh.vertices[mesh.indices[i + 1]],
                                   *c = &mesh.vertices[mesh.indices[i + 2]];
                float alpha = float((a->colour >> 24) + (b->colour >> 24) + (c->colour >> 24)) / 765;
                area += alpha * Length(Cross(b->position - a->position, c->position - a->position)) / 2;
            }
        }
        return area;
    }
};

TEST_F(HudGraphicsTest, CoverWhatTheyShould) {
    auto& panel = Make<VaelHudPanel>(300, 100);
    panel.radius = 20;
    EXPECT_NEAR(Area(), 300 * 100 - (4 - Pi) * 20 * 20, 30);
    panel.radius = 1000;
    panel.Redraw();
    EXPECT_NEAR(Area(), 200 * 100 + Pi * 50 * 50, 60) << "a pill";
    panel.Object().Destroy();

    VaelHudBorder& frame = VaelHudStyle::Border(Make<Element>(300, 100), Colour(), 4, 20);
    EXPECT_NEAR(Area(), 4 * (2 * 260 + 2 * 60 + 2 * Pi * 18), 30);
    frame.Object().Parent()->Destroy();

    auto& ring = Make<VaelHudProgressRing>(104, 104);
    ring.thickness = 10;
    ring.trackColor = {0, 0, 0, 0};
    EXPECT_NEAR(Area(), 0, 1);
    ring.SetProgress(0.25f, Colour());
    EXPECT_NEAR(Area(), 10 * 2 * Pi * 50 / 4 + 2 * Pi * 25, 20) << "with round ends, which lie half over it";
    ring.SetProgress(7, Colour());
    EXPECT_NEAR(Area(), 10 * 2 * Pi * 50, 20);
    ring.Object().Destroy();

    auto& fade = Make<VaelHudFade>(200, 100);
    fade.plateau = 0.4f;
    EXPECT_NEAR(Area(), 200 * 100 * 0.7f, 100);
}

} // namespace
