// The content of the settings' pages.
#include "engine/core/Application.h"
#include "engine/core/Preferences.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Window.h"
#include "engine/resources/Resources.h"
#include "screens/menus/settings/KeyGuideScreen.h"
#include "screens/menus/settings/SettingsRows.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelGraphicsQuality.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"

#include <algorithm>
#include <numeric>

namespace {

using Quality = VaelGraphicsQuality;
constexpr auto& FrameLimits = VaelUserSettings::FrameLimits;

std::string T(std::string_view english) { return std::string(VaelLoc::T(english)); }

std::string Percent(float share) { return std::to_string(RoundToInt(share * 100)) + "%"; }

std::function<float()> Get(float& value) {
    return [&value] { return value; };
}
std::function<void(float)> Set(float& value) {
    return [&value](float now) { value = now; };
}

std::string Level(int preset) {
    constexpr const char* Names[] = {VaelLoc::N("Low"), VaelLoc::N("Medium"), VaelLoc::N("High"),
                                     VaelLoc::N("Ultra"), VaelLoc::N("Custom")};
    return T(Names[std::clamp(preset, 0, 4)]);
}

/// Whether there is a graphics card. Settings that need one have no effect otherwise.
bool OnCard() { return !Graphics::Software(); }

} // namespace

void VaelSettingsScreen::BuildAudio(SettingsRows& page) {
    VaelUserSettings& s = VaelUserSettings::Current();
    auto volume = [&](std::string_view name, float& value) {
        page.Slider(name, 0, 1, Get(value), Set(value), Percent);
    };
    volume(VaelLoc::T("Master volume"), s.masterVolume);
    volume(VaelLoc::T("Music"), s.musicVolume);
    volume(VaelLoc::T("Sound effects"), s.effectsVolume);
    page.Gap();
    page.Buttons({{VaelLoc::T("RESTORE DEFAULTS"), [this] { RequestRestore(); }}});
}

// The window

void VaelSettingsScreen::TakeDisplay() {
    const VaelUserSettings& s = VaelUserSettings::Current();
    Window::Display now = Window::Current();
    IVec2 shown(std::max(now.width, 640), std::max(now.height, 480));
    IVec2 chosen = s.displayWidth > 0 ? IVec2(s.displayWidth, s.displayHeight) : shown;
    draftMode = s.displayWidth > 0 ? s.windowMode : int(now.mode);

    sizes = Window::DisplaySizes();
    std::erase_if(sizes, [](IVec2 size) { return size.x < 640 || size.y < 480; });
    sizes.push_back(shown);
    sizes.push_back(chosen);
    auto order = [](IVec2 size) { return std::pair(size.x * size.y, size.x); };
    std::ranges::sort(sizes, {}, order);
    sizes.erase(std::unique(sizes.begin(), sizes.end()), sizes.end());
    draftSize = int(std::ranges::find(sizes, chosen) - sizes.begin());
}

void VaelSettingsScreen::BuildDisplay(SettingsRows& page) {
    VaelUserSettings& s = VaelUserSettings::Current();
    page.Choice(
        VaelLoc::T("Window mode"), {T("Windowed"), T("Borderless fullscreen"), T("Exclusive fullscreen")},
        [this] { return draftMode; }, [this](int mode) { draftMode = mode; });
    std::vector<std::string> names;
    for (IVec2 size : sizes) names.push_back(std::to_string(size.x) + " x " + std::to_string(size.y));
    page.List(
        VaelLoc::T("Resolution"), names, [this] { return draftSize; },
        [this](int place) { draftSize = place; });
    page.Toggle(VaelLoc::T("VSync"), s.vSync);
    std::vector<std::string> limits{T("Unlimited")};
    for (int limit : FrameLimits) {
        if (limit > 0) limits.push_back(std::to_string(limit) + " FPS");
    }
    page.List(
        VaelLoc::T("Frame rate limit"), limits,
        [&s] { return int(std::ranges::find(FrameLimits, s.frameLimit) - FrameLimits) % 8; },
        [&s](int place) { s.frameLimit = FrameLimits[place]; }, [&s] { return !s.vSync; });
    page.Slider(
        VaelLoc::T("Field of view"), 55, 100, Get(s.fieldOfView),
        [&s](float degrees) { s.fieldOfView = RoundHalfEven(degrees); },
        [](float degrees) { return std::to_string(RoundToInt(degrees)) + "°"; });
    page.Toggle(VaelLoc::T("Motion blur"), s.motionBlur, [] { return !CurrentGraphicsSettings().simple; });
    page.Gap();
    page.Buttons(
        {{VaelLoc::T("APPLY DISPLAY"),
          [this] { ApplyDisplay(sizes[size_t(draftSize)].x, sizes[size_t(draftSize)].y, draftMode); }},
         {VaelLoc::T("RESTORE DEFAULTS"), [this] { RequestRestore(); }}});
}

void VaelSettingsScreen::ApplyDisplay(int width, int height, int mode) {
    constexpr double AnswerWithin = 15; // seconds
    if (height < 480 || width < 640 || DisplayPending()) return;
    Window::Display now = Window::Current();
    previous = {now.width, now.height, int(now.mode)};
    pending = {width, height, std::clamp(mode, 0, 2)};
    Window::SetDisplay({width, height, WindowMode(pending.mode)});
    displayDeadline = Time::Unscaled() + AnswerWithin;
    Object().GetOrAdd<VaelSimpleDialog>().Show({.question = T("Keep these settings?"),
                                                .accept = T("KEEP CHANGES"),
                                                .cancel = T("REVERT"),
                                                .yes = [this] { ConfirmDisplay(); },
                                                .no = [this] { RevertDisplay(); }});
    CountDown();
}

void VaelSettingsScreen::CountDown() {
    if (!DisplayPending()) return;
    auto& dialog = Object().GetOrAdd<VaelSimpleDialog>();
    double left = displayDeadline - Time::Unscaled();
    if (left <= 0) {
        RevertDisplay();
        return dialog.Close();
    }
    dialog.SetMeaning(VaelLoc::F("Keep this display mode?\nReverting in {0} seconds.", int(std::ceil(left))));
}

void VaelSettingsScreen::ConfirmDisplay() {
    if (!DisplayPending()) return;
    displayDeadline = 0;
    VaelUserSettings& s = VaelUserSettings::Current();
    s.displayWidth = pending.width;
    s.displayHeight = pending.height;
    s.windowMode = pending.mode;
    Preferences::SetInt(VaelGameSettings::MonitorKey, Window::Current().monitor);
    s.Save();
}

void VaelSettingsScreen::RevertDisplay() {
    if (!DisplayPending()) return;
    displayDeadline = 0;
    Window::SetDisplay({previous.width, previous.height, WindowMode(previous.mode)});
}

// The picture

void VaelSettingsScreen::BuildGraphics(SettingsRows& page) {
    VaelUserSettings& s = VaelUserSettings::Current();
    std::string detected = Level(Quality::Detect());
    std::vector<std::string> levels{Level(0), Level(1), Level(2), Level(3)};
    auto hint = [](SettingRow& row, const char* text) { row.hint = [text] { return T(text); }; };
    auto preset = [this, &s](int target) {
        if (target == s.graphicsPreset) return;
        Quality::ApplyPreset(s, target);
        Changed();
        Refresh();
    };
    page.Steps(
            VaelLoc::T("Graphics quality"), [&s] { return Level(s.graphicsPreset); },
            [&s, preset](int way) {
                bool custom = s.graphicsPreset == Quality::Custom;
                preset(custom ? Quality::Nearest(s) : std::clamp(s.graphicsPreset + way, 0, 3));
            })
        .hint = [detected] {
        if (Application::Mobile()) return T("Sets everything below at once.");
        return VaelLoc::F("Sets everything below at once. Recommended for this PC: {0}.", detected);
    };
    // After a change to one of the eight settings below, they may match another preset, or none.
    auto matched = [&s](auto set) {
        return [&s, set](int value) {
            set(value);
            s.graphicsPreset = Quality::Matching(s);
        };
    };
    auto choice = [&](std::string_view name, std::vector<std::string> options, int& value,
                      SettingsRows::Enabled enabled = {}) -> SettingRow& {
        return page.Choice(
            name, std::move(options), [&value] { return value; },
            matched([&value](int place) { value = place; }), std::move(enabled));
    };

    std::vector<std::string> scales;
    for (float scale : Quality::RenderScales) scales.push_back(Percent(scale));
    auto scaleIndex = [&s] {
        auto away = [&s](float scale) { return std::abs(scale - s.renderScale); };
        return int(std::ranges::min_element(Quality::RenderScales, {}, away) - Quality::RenderScales.begin());
    };
    hint(page.List(VaelLoc::T("Render resolution"), scales, scaleIndex,
                   matched([&s](int place) { s.renderScale = Quality::RenderScales[size_t(place)]; })),
         VaelLoc::N("Draws fewer pixels and scales the picture up to your screen. The biggest help on a slow "
                    "graphics card."));
    auto temporal = [&s] { return s.upscaler == Quality::UpscaleTemporal; };
    hint(choice(VaelLoc::T("Upscaling"), {"FSR 1.0", "STP", T("Bilinear")}, s.upscaler,
                [temporal] { return OnCard() || temporal(); }),
         VaelLoc::N("How the picture is scaled up. FSR 1.0 keeps it sharp. STP is smoother and smooths edges "
                    "too, for faster cards. Bilinear is the simplest."));
    hint(page.Steps(
             VaelLoc::T("Anti-aliasing"),
             [&s, temporal] {
                 const std::string names[] = {T("Off"), "FXAA", "SMAA", "TAA"};
                 return temporal() ? "STP" : names[s.antiAliasing];
             },
             [this, &s](int way) {
                 s.antiAliasing = (s.antiAliasing + way + 4) % 4;
                 s.graphicsPreset = Quality::Matching(s);
                 Changed();
             },
             [temporal] { return !temporal(); }),
         VaelLoc::N(
             "Smooths jagged edges. FXAA costs the least, SMAA looks cleaner, TAA is smoothest in motion."));
    std::vector<std::string> shadows = levels;
    shadows.insert(shadows.begin(), T("Off"));
    hint(
        choice(VaelLoc::T("Shadows"), shadows, s.shadowQuality, OnCard),
        VaelLoc::N("How sharp and how far shadows are, and the helmet lamp's shadow. Lower helps most with a "
                   "big base in view."));
    hint(choice(VaelLoc::T("Terrain detail"), levels, s.terrainDetail),
         VaelLoc::N("How far the ground keeps its full detail. Lower helps both the graphics card and the "
                    "processor."));
    hint(
        choice(VaelLoc::T("Object detail"), levels, s.objectDetail),
        VaelLoc::N("How soon machines, vehicles and robots switch to simpler shapes, and how far their small "
                   "parts and the capsules are drawn."));
    hint(
        choice(VaelLoc::T("Texture quality"), {T("Full"), T("Half"), T("Quarter")}, s.textureQuality, OnCard),
        VaelLoc::N("Lower uses less video memory: for graphics cards with 4 GB or less."));
    levels.pop_back();
    hint(choice(VaelLoc::T("Bloom quality"), levels, s.effectsQuality, OnCard),
         VaelLoc::N("The glow round lamps and bright light. Lower costs the graphics card less."));
    note = page.Note();
    std::vector<SettingsRows::Action> actions{{VaelLoc::T("RESTORE DEFAULTS"), [this] { RequestRestore(); }}};
    if (!Application::Mobile())
        actions.insert(actions.begin(),
                       {VaelLoc::T("DETECT FOR THIS PC"), [preset] { preset(Quality::Detect()); },
                        [detected] {
                            return VaelLoc::F(
                                "Picks the preset for this PC's graphics card, processor and memory: {0}.",
                                detected);
                        }});
    page.Buttons(actions);
}

// Controls and languages

void VaelSettingsScreen::BuildControls(SettingsRows& page) {
    VaelUserSettings& s = VaelUserSettings::Current();
    auto sensitivity = [&](std::string_view name, float& value) {
        page.Slider(name, 0.2f, 3, Get(value), Set(value),
                    [](float times) { return VaelLoc::F("{0:0.00}x", times); });
    };
    bool touch = Application::Mobile();
    sensitivity(touch ? VaelLoc::T("Touch sensitivity") : VaelLoc::T("Mouse sensitivity"),
                s.mouseSensitivity);
    if (!touch) sensitivity(VaelLoc::T("Controller sensitivity"), s.controllerSensitivity);
    page.Toggle(VaelLoc::T("Invert vertical look"), s.invertY);
    page.Toggle(VaelLoc::T("Show frame rate"), s.showFps);
    page.Gap();
    if (touch) return void(page.Buttons({{VaelLoc::T("RESTORE DEFAULTS"), [this] { RequestRestore(); }}}));
    page.Buttons({{VaelLoc::T("VIEW CONTROLS"), [this] { Object().GetOrAdd<KeyGuideScreen>().Open(); }},
                  {VaelLoc::T("RESTORE DEFAULTS"), [this] { RequestRestore(); }}});
}

void VaelSettingsScreen::BuildLanguages(VaelSimpleKit& kit, Element& page) {
    constexpr float First = 222, Width = 356, Gap = 16, Between = 12;
    constexpr size_t Columns = 3;
    const float height = Application::Mobile() ? 74 : 58;
    auto add = [&](std::string_view code, std::string_view name, const std::string& icon,
                   float y) -> SimpleChip& {
        SimpleChip& chip = kit.Chip(page, name, 0, y, height, 20, [this, chosen = std::string(code)] {
            if (chosen == VaelLoc::Choice()) return;
            VaelLoc::Choose(chosen); // all open screens rebuild themselves
            BuildPage();
        });
        Image& flag = kit.Image(chip, "Flag", Resources::Load<Sprite>(icon), Colour());
        flag.GetElement().SetSize({40, 30});
        chip.icon = flag;
        chip.width = 0;
        chip.picked = code == VaelLoc::Choice();
        chip.Layout();
        if (chip.picked) BeginAt(*chip.button);
        return chip;
    };
    auto place = [](SimpleChip& chip, float x, float width) {
        chip.width = width;
        chip.Layout();
        VaelSimpleKit::Line({&chip}, x);
    };
    const VaelLoc::Language* automatic = VaelLoc::Find(VaelLoc::Automatic());
    place(add("", VaelLoc::F("AUTOMATIC: {0}", automatic ? automatic->name : "English"), "Vael/UI/IconGlobe",
              First),
          VaelSimpleKit::Inset, 2 * Width + Gap);
    std::array<std::vector<SimpleChip*>, Columns> columns;
    std::array<float, Columns> widths{};
    float y = First + height + 2 * Between;
    for (size_t i = 0; i < VaelLoc::Languages.size(); i++) {
        const VaelLoc::Language& language = VaelLoc::Languages[i];
        size_t column = i % Columns;
        SimpleChip& chip = add(language.code, language.name, std::string("Vael/UI/Flags/") + language.code,
                               y + (height + Between) * float(i / Columns));
        columns[column].push_back(&chip);
        widths[column] = std::max(widths[column], chip.Width());
    }
    // In small windows, letters shrink less than the page, so that they stay readable. Long names then get
    // the room that short ones leave.
    float spare = std::max(Columns * Width - std::accumulate(widths.begin(), widths.end(), 0.0f), 0.0f);
    bool alike = std::ranges::max(widths) <= Width;
    float x = VaelSimpleKit::Inset;
    for (size_t column = 0; column < Columns; column++) {
        float width = alike ? Width : widths[column] + spare / Columns;
        for (SimpleChip* chip : columns[column]) place(*chip, x, width);
        x += width + Gap;
    }
}
