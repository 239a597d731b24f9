#pragma once
#include "engine/ui/ElementEvents.h"
#include "engine/ui/Slider.h"
#include "ui/frontend/SimpleRow.h"

/// A setting on its line: its value between two arrows, or on a slider. Arrow keys and pad change it in
/// place, Enter and clicks go on to the next value. Made by `SettingsRows`.
class SettingRow final : public Component {
    COMPONENT(SettingRow);

public:
    Ref<SimpleRow> row;
    Ref<Text> value, before, after; ///< the value, and its arrows
    Ref<Slider> slider;             ///< none for values that are picked
    Ref<Image> fill, knob;

    std::function<std::string()> read;
    std::function<void(int)> step; ///< −1 or 1
    std::function<bool()> enabled; ///< none: always
    std::function<std::string()> hint;

    /// Shows the value as it is now.
    void Show();
    void Step(int way);
    bool Focused() const { return row->hover->Over(); }

    void LateUpdate();

protected:
    void OnCreated() override;
};
