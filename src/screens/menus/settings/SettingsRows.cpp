#include "screens/menus/settings/SettingsRows.h"
#include "engine/core/Application.h"
#include "engine/maths/Scalar.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

namespace {
constexpr float ValueEnd = 1110, ArrowWidth = 30, SliderX = 656, SliderWidth = 360, SliderHeight = 32,
                SliderValueEnd = 1150;
constexpr float TallestChip = 76, BesideChip = 14, ChipGap = 12, Room = 1086, TitleWidth = 250;
} // namespace

SettingRow& SettingsRows::Add(std::string_view name) {
    SimpleRow& row = kit.Row(page, name, NextY(), height, VaelSimpleKit::EdgeWide, nullptr, 24);
    row.title->SetFont(kit.text);
    row.title->SetCharacterSpacing(0);
    row.title->GetElement().SetWidth(520);
    auto& setting = row.Object().GetOrAdd<SettingRow>();
    setting.row = row;
    setting.hint = nullptr;
    rows.push_back(&setting);
    return setting;
}

SettingRow& SettingsRows::Steps(std::string_view name, std::function<std::string()> read,
                                std::function<void(int)> step, Enabled enabled) {
    SettingRow& setting = Add(name);
    setting.read = std::move(read);
    setting.step = std::move(step);
    setting.enabled = std::move(enabled);
    auto text = [&](std::string_view value, float x, float width, float size, UiKit::Face face,
                    AlignX align) -> Text& {
        Text& label = kit.Text(setting, value, x, 0, width, height, size, VaelSimpleKit::Cream(), face, align,
                               AlignY::Midline);
        label.SetWrap(false);
        return label;
    };
    setting.value = text("", ValueEnd - 500, 500, 22, kit.bold, AlignX::Right);
    auto arrow = [&](std::string_view sign, int way) -> Text& {
        Text& label = text(sign, ValueEnd + 10, ArrowWidth, 30, kit.text, AlignX::Centre);
        // Keys select the row, not its arrows.
        Navigation before = std::exchange(kit.navigation, Navigation::None);
        kit.Clickable(label, [&setting, way, play = kit.play] {
            play(VaelSound::UiClick, 0.5f);
            setting.Step(way);
        });
        kit.navigation = before;
        if (Application::Mobile()) label.SetHitMargins(way < 0 ? Vec4(-40, 0, -8, 0) : Vec4(-8, 0, -40, 0));
        return label;
    };
    setting.before = arrow("‹", -1);
    setting.after = arrow("›", 1);
    setting.row->button->Clicked.Add([&setting] { setting.Step(1); });
    setting.Show();
    return setting;
}

SettingRow& SettingsRows::Picked(std::string_view name, Texts options, std::function<int()> get,
                                 std::function<void(int)> set, Enabled enabled, bool round) {
    auto shared = std::make_shared<const Texts>(std::move(options));
    int count = int(shared->size());
    return Steps(
        name, [shared, get, count] { return (*shared)[size_t(std::clamp(get(), 0, count - 1))]; },
        [get, set, count, round, changed = changed](int way) {
            int now = get(), next = round ? (now + way + count) % count : std::clamp(now + way, 0, count - 1);
            if (next == now) return;
            set(next);
            changed();
        },
        std::move(enabled));
}

SettingRow& SettingsRows::Choice(std::string_view name, Texts options, std::function<int()> get,
                                 std::function<void(int)> set, Enabled enabled) {
    return Picked(name, std::move(options), std::move(get), std::move(set), std::move(enabled), true);
}
SettingRow& SettingsRows::List(std::string_view name, Texts options, std::function<int()> get,
                               std::function<void(int)> set, Enabled enabled) {
    return Picked(name, std::move(options), std::move(get), std::move(set), std::move(enabled), false);
}

SettingRow& SettingsRows::Toggle(std::string_view name, bool& value, Enabled enabled) {
    return Choice(
        name, {std::string(VaelLoc::T("On")), std::string(VaelLoc::T("Off"))},
        [&value] { return value ? 0 : 1; }, [&value](int place) { value = place == 0; }, std::move(enabled));
}

SettingRow& SettingsRows::Slider(std::string_view name, float low, float high, std::function<float()> get,
                                 std::function<void(float)> set, std::function<std::string(float)> format) {
    SettingRow& setting = Add(name);
    Element& track =
        kit.Rect(setting, "Slider", SliderX, (height - SliderHeight) / 2, SliderWidth, SliderHeight);
    auto bar = [&](const char* part, float thickness, const Colour& colour) -> Image& {
        Image& image = kit.Image(track, part, VaelSimpleKit::Rounded(false), colour);
        image.SetMode(Image::Mode::Sliced);
        image.SetBorderScale(6);
        image.GetElement().SetPlace(
            {.lowAnchor = {0, 0.5f}, .highAnchor = {1, 0.5f}, .size = {0, thickness}});
        return image;
    };
    bar("Track", 5, Colour().WithAlpha(0.16f));
    setting.fill = bar("Fill", 5, VaelSimpleKit::Cream());
    setting.knob = bar("Knob", 24, VaelSimpleKit::Cream());
    setting.knob->SetBorderScale(2);
    setting.knob->GetElement().SetPlace({.lowAnchor = {0, 0.5f}, .highAnchor = {0, 0.5f}, .size = {20, 24}});

    setting.value = kit.Text(setting, "", SliderValueEnd - 110, 0, 110, height, 22, VaelSimpleKit::Cream(),
                             kit.bold, AlignX::Right, AlignY::Midline);
    auto& area = track.Object().GetOrAdd<Image>(); // invisible; lets the slider be grabbed anywhere
    area.SetColour({0, 0, 0, 0});
    if (Application::Mobile())
        area.SetHitMargins(Vec4(-std::max((height - SliderHeight) / 2, 16.0f))); // for thumbs
    auto& slider = track.Object().GetOrAdd<engine::Slider>();
    slider.navigation = Navigation::None;
    slider.SetColours({});
    slider.SetFill(&setting.fill->GetElement());
    slider.SetHandle(&setting.knob->GetElement());
    slider.SetRange(low, high);
    slider.SetValueSilently(get());
    slider.Changed.Clear();
    slider.Changed.Add([&setting, set, changed = changed](float value) {
        set(value);
        setting.value->SetText(setting.read());
        changed();
    });
    setting.slider = slider;
    setting.read = [&slider, format] { return format(slider.Value()); };
    setting.step = [&slider, low, high](int way) {
        slider.SetValue(slider.Value() + (high - low) * float(way) / 20);
    };
    setting.enabled = nullptr;
    setting.Show();
    return setting;
}

Text* SettingsRows::Buttons(const std::vector<Action>& actions, std::string_view title) {
    float chipHeight = std::min(height - BesideChip, TallestChip), y = NextY() + (height - chipHeight) / 2,
          begin = title.empty() ? 0 : TitleWidth;
    Text* label = nullptr;
    if (begin > 0) {
        label = &kit.Text(page, title, VaelSimpleKit::Inset, y, begin - ChipGap, chipHeight, 20,
                          VaelSimpleKit::Cream(), kit.text, AlignX::Left, AlignY::Midline);
        label->SetAutoSize(12, 20);
        label->SetWrap(false);
    }
    std::vector<SimpleChip*> chips;
    for (const Action& action : actions) {
        chips.push_back(&kit.Chip(page, action.label, 0, y, chipHeight, 18, action.act));
        if (action.hint) buttonHints.push_back({chips.back()->hover, action.hint});
    }
    auto width = [&] {
        float total = ChipGap * float(chips.size() - 1);
        for (SimpleChip* chip : chips) total += chip->Width();
        return total;
    };
    for (float size = 16.5f; width() > Room - begin && size >= 12; size -= 1.5f) {
        for (SimpleChip* chip : chips) {
            chip->label->SetSize(size);
            chip->Layout();
        }
    }
    float x = VaelSimpleKit::Inset + begin;
    for (SimpleChip* chip : chips) x = VaelSimpleKit::Line({chip}, x, ChipGap);
    return label;
}

Text& SettingsRows::Note() {
    Text& note =
        kit.Text(page, "", VaelSimpleKit::Inset, NextY() + 4, Room, height, 17, VaelSimpleKit::Faint());
    note.SetAutoSize(13, 17);
    return note;
}
