#include "screens/menus/settings/SettingRow.h"
#include "ui/frontend/VaelSimpleKit.h"

void SettingRow::OnCreated() {
    Object().GetOrAdd<ElementEvents>().Moved.Add([self = Ref<SettingRow>(this)](MoveDirection way) {
        if (!self || !self->row->button->Usable() || way == MoveDirection::Up || way == MoveDirection::Down)
            return;
        UiKit::Sounds()(VaelSound::UiHover, 0.4f);
        self->Step(way == MoveDirection::Left ? -1 : 1);
    });
}

void SettingRow::Show() {
    constexpr float ArrowsEnd = 1110, Between = 34;
    value->SetText(read());
    if (before) before->GetElement().SetPosition({ArrowsEnd - value->PreferredWidth() - Between, 0});
    row->SetEnabled(!enabled || enabled());
}

void SettingRow::Step(int way) {
    if (enabled && !enabled()) return;
    step(way);
    Show();
}

void SettingRow::LateUpdate() {
    using Kit = VaelSimpleKit;
    bool usable = row->button->Usable(), lit = usable && Focused();
    const Colour accent = !usable ? Kit::Dimmed() : lit ? Kit::Orange() : Kit::Faint();
    value->SetColour(!usable ? Kit::Dimmed() : lit ? Colour() : Kit::Cream());
    if (before) {
        before->SetColour(accent);
        after->SetColour(accent);
    }
    if (fill) {
        fill->SetColour(lit ? Kit::Orange() : Kit::Cream());
        knob->SetColour(fill->GetColour());
    }
}
