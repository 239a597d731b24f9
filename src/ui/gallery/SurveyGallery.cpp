#include "ui/gallery/SurveyGallery.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "services/text/VaelLoc.h"

void SurveyGallery::Build() {
    using Kit = VaelSurveyKit;
    Kit kit;
    tabs.clear();
    rows.clear();
    kit.Surround(Stage(), 1910, 30, 1020);
    kit.Dim(Root(), Stage());
    kit.Title(Stage(), VaelLoc::T("SETTINGS"), VaelLoc::T("Music for the shift"), Kit::Margin, 54);
    float x = Kit::Margin;
    for (const char* label : {VaelLoc::N("TOOLS"), VaelLoc::N("VEHICLES"), VaelLoc::N("UPGRADES")}) {
        tabs.push_back(
            kit.Tab(Stage(), VaelLoc::T(label), x, 168, [this, i = int(tabs.size())] { page = i; }));
        x += tabs.back().width + 40;
    }
    kit.Rule(Stage(), Kit::Margin, 210, 1792);
    kit.VRule(Stage(), 920, 232, 420);
    float y = 232;
    for (const char* name : {VaelLoc::N("Chill"), VaelLoc::N("Upbeat"), VaelLoc::N("Off")}) {
        rows.push_back(
            kit.Row(Stage(), name, Kit::Margin, y, 800, 62, [this, i = int(rows.size())] { chosen = i; }));
        rows.back().title->SetText(VaelLoc::T(name));
        y += 62;
    }
    Kit::SetPips(kit.Pips(Stage(), Kit::Margin, y + 30, 5, 16), 2, 3);
    kit.Stat(Stage(), VaelLoc::T("WIDTH"), 980, 240, 876).value->SetText("40 cm");
    kit.Stat(Stage(), VaelLoc::T("REACH"), 980, 284, 876).value->SetText("5.5 m");
    kit.Action(Stage(), VaelLoc::T("BUY THE TOOL FIRST"), "", 980, 360, 876, nullptr);
    kit.Action(Stage(), VaelLoc::T("RESUME"), VaelLoc::T("ENTER"), 980, 430, 876, nullptr);
    Kit::SetAction(kit.Action(Stage(), "", "DEL", 980, 500, 876, nullptr), VaelLoc::T("LOCKED"), false);
    kit.Link(Stage(), VaelLoc::T("BACK"), 980, 590, 300, 20, nullptr);
}

void SurveyGallery::Animate() {
    for (size_t i = 0; i < tabs.size(); i++) VaelSurveyKit::MarkTab(tabs[i], int(i) == page);
    for (size_t i = 0; i < rows.size(); i++)
        VaelSurveyKit::MarkRow(rows[i], int(i) == chosen, int(i) + 1, i == 2);
}

static Routine BuildScene(SceneLoad&) {
    Camera& camera = SceneObject::Create("Camera").Add<Camera>();
    camera.main = true;
    camera.background = Colour::Bytes(70, 84, 104);
    SceneObject::Create("Survey").Add<SurveyGallery>();
    co_return;
}

void RegisterSurveyGallery() { Scenes::Register("Gallery/Survey", BuildScene); }
