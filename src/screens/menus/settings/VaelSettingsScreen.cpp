#include "screens/menus/settings/VaelSettingsScreen.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "screens/menus/settings/SettingsRows.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"

#include <algorithm>

namespace {
constexpr float TabsY = 150, TabsRoom = 1086;
constexpr double SaveAfter = 0.5; // seconds after the last change
constexpr const char* Names[] = {VaelLoc::N("AUDIO"),    VaelLoc::N("DISPLAY"),  VaelLoc::N("GRAPHICS"),
                                 VaelLoc::N("CONTROLS"), VaelLoc::N("LANGUAGE"), "DEV TOOLS"};
} // namespace

std::function<void(SettingsRows&)>& VaelSettingsScreen::DevPage() {
    static std::function<void(SettingsRows&)> page;
    return page;
}

std::vector<VaelSettingsScreen::Tab> VaelSettingsScreen::Present() const {
    std::vector<Tab> present{Tab::Audio, Tab::Video, Tab::Graphics, Tab::Controls, Tab::Language};
    if (Application::Mobile()) std::erase(present, Tab::Video); // a phone's window always fills the screen
    if (DevPage()) present.push_back(Tab::Dev);
    return present;
}

// Opening, closing and saving

void VaelSettingsScreen::OnOpened() {
    TakeDisplay();
    FrontScreen::OnOpened();
}

void VaelSettingsScreen::OnClosed() {
    RevertDisplay();
    Keep();
    tab = Tab::Audio; // where the settings begin next time
}
void VaelSettingsScreen::OnDestroyed() { OnClosed(); }

void VaelSettingsScreen::Changed() {
    VaelGameSettings::Apply();
    saveAt = Time::Unscaled() + SaveAfter;
}

void VaelSettingsScreen::Keep() {
    if (saveAt <= 0) return;
    saveAt = 0;
    VaelUserSettings::Current().Save();
}

// Content and keys

void VaelSettingsScreen::Build() {
    VaelSimpleKit kit;
    AddBand(kit, VaelLoc::T("SETTINGS"));
    std::vector<SimpleWord*> strip;
    for (Tab each : Present()) {
        std::string_view name = Names[size_t(each)];
        SimpleWord& word = kit.Word(Frame(), each == Tab::Dev ? name : VaelLoc::T(name), 0, TabsY, 22,
                                    [this, each] { ShowTab(each); });
        words[size_t(each)] = word;
        strip.push_back(&word);
        Element& page = kit.Rect(Frame(), "Page", 0, 0, UiKit::FrameW, UiKit::FrameH);
        pages[size_t(each)] = page;
    }
    SimpleWord::Line(strip, VaelSimpleKit::Inset, 44, TabsRoom);

    using P = VaelInput::PadButton;
    auto keys = [](const char* first, const char* second, P padFirst, P padSecond) {
        if (!VaelInput::UsingGamepad()) return std::vector<std::string>{first, second};
        return std::vector{VaelInput::P(padFirst), VaelInput::P(padSecond)};
    };
    AddFoot(kit, {{keys("W", "S", P::Up, P::Down), VaelLoc::T("Choose")},
                  {keys("A", "D", P::Left, P::Right), VaelLoc::T("Change")},
                  {keys("Q", "E", P::LB, P::RB), VaelLoc::T("Tabs")}});
    BuildPage();
}

void VaelSettingsScreen::ShowTab(Tab which) {
    std::vector<Tab> present = Present();
    if ((which == tab && !rows.empty()) || std::ranges::find(present, which) == present.end()) return;
    tab = which;
    BuildPage();
}

void VaelSettingsScreen::BuildPage() {
    for (Tab each : Present()) {
        words[size_t(each)]->chosen = each == tab;
        pages[size_t(each)]->Object().SetActive(each == tab);
    }
    VaelSimpleKit kit;
    Element& page = *pages[size_t(tab)];
    bool thumbs = Application::Mobile() && (tab == Tab::Audio || tab == Tab::Controls);
    SettingsRows lines(kit, page, thumbs ? SettingsRows::ThumbPitch : SettingsRows::Pitch,
                       [this] { Changed(); });
    note = nullptr;
    switch (tab) {
    case Tab::Audio:
        BuildAudio(lines);
        break;
    case Tab::Video:
        BuildDisplay(lines);
        break;
    case Tab::Graphics:
        BuildGraphics(lines);
        break;
    case Tab::Controls:
        BuildControls(lines);
        break;
    case Tab::Language:
        BuildLanguages(kit, page);
        break;
    default:
        DevPage()(lines);
    }
    rows = std::move(lines.rows);
    buttonHints = std::move(lines.buttonHints);
    if (!rows.empty()) BeginAt(*rows[0]->row->button);
}

void VaelSettingsScreen::Refresh() {
    for (const Ref<SettingRow>& row : rows) row->Show();
}

void VaelSettingsScreen::Animate() {
    FrontScreen::Animate();
    if (saveAt > 0 && Time::Unscaled() >= saveAt) Keep();
    CountDown();
    if (!note) return;
    std::string hint;
    for (const Ref<SettingRow>& row : rows) {
        if (row->Focused() && row->hint) hint = row->hint();
    }
    for (const SettingsRows::ButtonHint& button : buttonHints) {
        if (button.hover->Over()) hint = button.read();
    }
    note->SetText(hint);
}

void VaelSettingsScreen::ReadKeys() {
    using P = VaelInput::PadButton;
    const Keyboard* keys = VaelInput::PlayKeyboard();
    int step = VaelInput::Pressed(P::LB) || (keys && keys->Pressed(Key::Q))   ? -1
               : VaelInput::Pressed(P::RB) || (keys && keys->Pressed(Key::E)) ? 1
                                                                              : 0;
    if (step == 0) return;
    std::vector<Tab> present = Present();
    int now = int(std::ranges::find(present, tab) - present.begin()), count = int(present.size());
    UiKit::Sounds()(VaelSound::UiClick, 0.5f);
    ShowTab(present[size_t((now + step + count) % count)]);
}

void VaelSettingsScreen::RequestRestore() {
    if (JustOpened()) return; // a double click on SETTINGS in the pause menu also hits RESTORE DEFAULTS
    Object().GetOrAdd<VaelSimpleDialog>().Show(
        {.question = std::string(VaelLoc::T("Restore defaults?")),
         .meaning = std::string(VaelLoc::T(
             "Reset audio, video quality and controls.\nYour confirmed display mode will be kept.")),
         .accept = std::string(VaelLoc::T("RESTORE")),
         .cancel = std::string(VaelLoc::T("CANCEL")),
         .yes = [this] {
             VaelUserSettings::Current().RestoreDefaults();
             Changed();
             BuildPage();
         }});
}
