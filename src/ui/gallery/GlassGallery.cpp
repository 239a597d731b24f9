#include "ui/gallery/GlassGallery.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "services/text/VaelLoc.h"

void GlassGallery::Build() {
    AddWindow(false, 160);
    AddWindow(true, 1000);
    AddRows();
}

void GlassGallery::AddRows() {
    rows = VaelMenuKit();
    VaelScoreboardGlass& window = rows.Glass(Stage(), "Settings", 160, 590, 1600, 400, 28, true);
    Element& left = rows.Rect(window, "Rows", 367, 36, 866, 340);
    rows.SliderRow(left, 0,
                   {.title = std::string(VaelLoc::T("Music")),
                    .subtitle = std::string(VaelLoc::T("Music for the shift")),
                    .read = [this] { return volume; },
                    .write = [this](float now) { volume = now; },
                    .format = [](float now) { return Format("{:.0f}%", now * 100); }});
    rows.SliderRow(left, 84,
                   {.title = std::string(VaelLoc::T("Field of view")),
                    .low = 60,
                    .high = 110,
                    .read = [this] { return view; },
                    .write = [this](float now) { view = now; },
                    .format = [](float now) { return Format("{:.0f}°", now); },
                    .compact = true});
    for (size_t i = 0; i < switches.size(); i++)
        rows.ToggleRow(
            left, i ? VaelLoc::T("Invert vertical look") : VaelLoc::T("Subtitles"), 150 + 50 * float(i),
            [this, i] { return switches[i]; }, [this, i](bool on) { switches[i] = on; });
    std::vector<std::string> languages;
    for (const VaelLoc::Language& language : VaelLoc::Languages) languages.emplace_back(language.name);
    rows.ChoiceRow(
        left, VaelLoc::T("Language"), 262, languages,
        [] { return int(&VaelLoc::Current() - VaelLoc::Languages.data()); },
        [](int chosen) { VaelLoc::Choose(VaelLoc::Languages[size_t(chosen)].code); });
}

void GlassGallery::AddWindow(bool solid, float x) {
    VaelMenuKit kit;
    kit.solid = solid;
    kit.maxRadius = 40;
    Element& area = kit.Rect(Stage(), solid ? "Slate" : "Glass", x, 90, 760, 470);
    VaelScoreboardGlass& window = kit.Glass(area, "Window", 0, 0, 760, 470, 28, !solid);
    kit.Label(window, VaelLoc::T("RADIO"), 40, 36, 500, 50, 36, VaelMenuKit::White(), true);
    kit.Label(window, VaelLoc::T("Music for the shift"), 40, 86, 500, 30, 17, VaelMenuKit::Muted());
    kit.Place(kit.Image(window, "Rule", nullptr, VaelMenuKit::Rule()).GetElement(), 40, 130, 680, 1);

    float y = 160;
    int place = 0;
    for (const char* station : {VaelLoc::N("Chill"), VaelLoc::N("Upbeat"), VaelLoc::N("Off")}) {
        Button& button = kit.Button(window, VaelLoc::T(station), 40, y, 330, 48, [this, place] {
            chosen = place;
            Build();
        });
        kit.Select(button, place++ == chosen);
        y += 62;
    }
    y = 160;
    for (const char* word : {VaelLoc::N("RESUME"), VaelLoc::N("SETTINGS"), VaelLoc::N("SAVE GAME")}) {
        Button& button = kit.TextButton(window, VaelLoc::T(word), 410, y, 310, 48, 24, nullptr, AlignX::Left);
        VaelMenuKit::MarkText(button, y == 160);
        button.SetInteractable(y < 280);
        y += 62;
    }
    kit.KeyHint(window, "E", 40, 390, 44, VaelLoc::T("Select"));
    kit.KeyHint(window, "ESC", 300, 390, 60, VaelLoc::T("BACK"));
}

static Routine BuildScene(SceneLoad&) {
    SceneObject& eye = SceneObject::Create("Camera");
    Camera& camera = eye.Add<Camera>();
    camera.main = true;
    camera.background = Colour::Bytes(70, 84, 104);
    SceneObject::Create("Glass").Add<GlassGallery>();
    co_return;
}

void RegisterGlassGallery() { Scenes::Register("Gallery/Glass", BuildScene); }
