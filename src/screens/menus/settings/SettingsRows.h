#pragma once
#include "screens/menus/settings/SettingRow.h"
#include "ui/frontend/VaelSimpleKit.h"

/// Fills a page of the settings, row by row. The caller translates names and labels.
class SettingsRows {
public:
    using Texts = std::vector<std::string>;
    using Enabled = std::function<bool()>;

    /// Distance from one row to the next. `ThumbPitch` is for pages with few rows on phones.
    static constexpr float Pitch = 66, ThumbPitch = 110;

    /// `changed` is called after each change, except in rows that the caller makes with `Steps`.
    SettingsRows(VaelSimpleKit& kit, Element& page, float pitch, std::function<void()> changed)
        : kit(kit), page(page), pitch(pitch), height(pitch - 6), changed(std::move(changed)) {}

    /// Adds a choice between a few options, by index. After the last comes the first.
    SettingRow& Choice(std::string_view name, Texts options, std::function<int()> get,
                       std::function<void(int)> set, Enabled enabled = {});
    /// The same for long lists, without going from the last to the first.
    SettingRow& List(std::string_view name, Texts options, std::function<int()> get,
                     std::function<void(int)> set, Enabled enabled = {});
    SettingRow& Toggle(std::string_view name, bool& value, Enabled enabled = {});
    /// Adds a row for any value that goes up and down.
    SettingRow& Steps(std::string_view name, std::function<std::string()> read, std::function<void(int)> step,
                      Enabled enabled = {});
    /// Keys move it by a twentieth of its range.
    SettingRow& Slider(std::string_view name, float low, float high, std::function<float()> get,
                       std::function<void(float)> set, std::function<std::string(float)> format);

    struct Action {
        std::string_view label;
        std::function<void()> act;
        std::function<std::string()> hint = {};
    };
    /// Adds a row of buttons. If there is a title, it is placed in front of them, and its text is returned;
    /// otherwise the result is null.
    Text* Buttons(const std::vector<Action>& actions, std::string_view title = {});
    Text& Note();
    void Gap() { line++; }

    std::vector<Ref<SettingRow>> rows; ///< from top to bottom
    struct ButtonHint {
        Ref<VaelWorkshopHover> hover;
        std::function<std::string()> read;
    };
    std::vector<ButtonHint> buttonHints;

private:
    static constexpr float FirstLine = 222;

    SettingRow& Add(std::string_view name);
    SettingRow& Picked(std::string_view name, Texts options, std::function<int()> get,
                       std::function<void(int)> set, Enabled enabled, bool round);
    float NextY() { return FirstLine + pitch * float(line++); }

    VaelSimpleKit& kit;
    Element& page;
    float pitch, height;
    std::function<void()> changed;
    int line = 0;
};
