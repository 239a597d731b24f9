#include "ui/gallery/KitsGallery.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/FrontScreen.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "ui/gallery/GlassGallery.h"
#include "ui/gallery/SurveyGallery.h"
#include "ui/gallery/ToolkitGallery.h"

namespace {

/// Shows the controls of the main menu's look.
class FrontGallery final : public FrontScreen {
    COMPONENT(FrontGallery, FrontScreen);

    FrontGallery() {
        closedBy = nullptr;
        closesBeside = false;
    }

private:
    void OnStart() override { Open(); }
    bool Back() override { return true; }
    void Build() override {
        VaelSimpleKit kit;
        AddBand(kit, VaelLoc::T("START GAME"));
        float y = 190;
        int place = 0;
        for (const char* title : {VaelLoc::N("CONTINUE"), VaelLoc::N("SETTINGS"), VaelLoc::N("FIELD MANUAL"),
                                  VaelLoc::N("QUIT GAME")}) {
            SimpleRow& row = kit.Row(Frame(), VaelLoc::T(title), y, 92, edge, nullptr, 34, true);
            row.chosen = place == 0;
            row.SetEnabled(place != 2);
            if (place == 1) row.SetDetail(VaelLoc::T("Sound, graphics, controls, language"));
            y += 104;
            place++;
        }
        kit.Line(Frame(), VaelSimpleKit::Inset, 640, 1086, 2, VaelSimpleKit::Faint().WithAlpha(0.3f));
        kit.Caption(Frame(), VaelLoc::T("WHO CAN JOIN"), VaelSimpleKit::Inset, 664, 600);
        kit.Segments(Frame(), {VaelLoc::T("CODE ONLY"), VaelLoc::T("CLOSED"), VaelLoc::T("PUBLIC")},
                     VaelSimpleKit::Inset, 706, 60, 19, nullptr);
        SimpleChip& ask = kit.Chip(Frame(), VaelLoc::T("DELETE"), 0, 800, 60, 24, [this] { Ask(); });
        SimpleChip& play = kit.Chip(Frame(), VaelLoc::T("PLAY"), 0, 800, 60, 24, nullptr, "E", true);
        VaelSimpleKit::Line({&ask, &play}, VaelSimpleKit::Inset);
        AddFoot(kit);
    }
    void Ask() {
        Object().GetOrAdd<VaelSimpleDialog>().Show({.question = std::string(VaelLoc::T("QUIT GAME")),
                                                    .accept = std::string(VaelLoc::T("DELETE")),
                                                    .cancel = std::string(VaelLoc::T("BACK"))});
    }
};

Routine ShowAll(Ref<SceneObject> shown) {
    using Add = void (*)(SceneObject&);
    constexpr Add Looks[] = {[](SceneObject& object) { object.Add<ToolkitGallery>(); },
                             [](SceneObject& object) { object.Add<GlassGallery>(); },
                             [](SceneObject& object) { object.Add<FrontGallery>(); },
                             [](SceneObject& object) { object.Add<SurveyGallery>(); }};
    for (size_t look = 0;; look = (look + 1) % std::size(Looks)) {
        shown = SceneObject::Create("Look");
        Looks[look](*shown);
        do co_await NextFrame{};
        while (!VaelInput::Scoreboard.KeyPressed());
        shown->Destroy();
    }
}

class KitsGallery final : public Component {
    COMPONENT(KitsGallery);
    void OnStart() override { Run(ShowAll(nullptr)); }
};

Routine BuildScene(SceneLoad&) {
    SceneObject& eye = SceneObject::Create("Camera");
    Camera& camera = eye.Add<Camera>();
    camera.main = true;
    camera.background = Colour::Bytes(70, 84, 104);
    SceneObject::Create("Kits").Add<KitsGallery>();
    co_return;
}

} // namespace

void RegisterKitsGallery() { Scenes::Register("Gallery/Kits", BuildScene); }
