#pragma once
#include "engine/ui/ElementEvents.h"
#include "engine/ui/Slider.h"
#include "ui/frontend/SimpleRow.h"

/// A row for one setting: its value between two arrows, or on a slider. Arrow keys and pad change the value.
/// If it has arrows, Enter or a click on the row goes to the next value. Made by `SettingsRows`.
class SettingRow final : public Component {
    COMPONENT(SettingRow);

public:
    Ref<SimpleRow> row;
    Ref<Text> value, before, after; ///< the value, and its arrows
    Ref<Slider> slider;             ///< none for values chosen with arrows
    Ref<Image> fill, knob;

    std::function<std::string()> read;
    std::function<void(int)> step; ///< changes the value; called with −1 or 1
    std::function<bool()> enabled; ///< if not set, always enabled
    std::function<std::string()> hint;

    /// Shows the current value.
    void Show();
    void Step(int way);
    bool Focused() const { return row->hover->Over(); }

    void LateUpdate();

protected:
    void OnCreated() override;
};
