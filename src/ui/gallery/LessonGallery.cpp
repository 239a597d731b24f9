#include "ui/gallery/LessonGallery.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/Scenes.h"
#include "ui/lesson/VaelTutorialArrow.h"
#include "ui/lesson/VaelTutorialCursor.h"
#include "ui/lesson/VaelTutorialVeil.h"
#include "ui/workshop/VaelWorkshopKit.h"

static Routine BuildScene(SceneLoad&) {
    Camera& camera = SceneObject::Create("Camera").Add<Camera>();
    camera.main = true;
    camera.background = Colour::Bytes(120, 140, 170);
    VaelWorkshopKit kit;
    Canvas& canvas = VaelWorkshopKit::Canvas(nullptr, "Lesson", 0);
    kit.Plate(canvas, "Card", 260, 180, 420, 300, true);
    kit.Plate(canvas, "Slot", 1240, 700, 200, 200);

    // Positions are measured from the middle of the canvas, y upwards.
    auto& veil = kit.Part<VaelTutorialVeil>(canvas, "Veil");
    veil.GetElement().Stretch();
    veil.SetColour({0.02f, 0.025f, 0.035f, 0.72f});
    VaelTutorialVeil::Hole holes[] = {{{-490, 210}, {222, 162}, 22}, {{380, -260}, {126, 126}, 126}};
    veil.SetHoles(holes);
    auto& arrow = kit.Part<VaelTutorialArrow>(canvas, "Arrow");
    arrow.SetColour(VaelWorkshopKit::Orange());
    for (int i = 0; i <= 64; i++) {
        float t = float(i) / 64;
        arrow.points.emplace_back(Lerp(Vec2(-250, 180), Vec2(280, -160), t) +
                                  Vec2(0, 80 * (t - Smoothstep(t))));
    }
    auto& cursor = kit.Part<VaelTutorialCursor>(canvas, "Pointer");
    cursor.GetElement().SetPosition({-420, 160});
    co_return;
}

void RegisterLessonGallery() { Scenes::Register("Gallery/Lesson", BuildScene); }
