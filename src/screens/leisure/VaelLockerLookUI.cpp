#include "screens/leisure/VaelLockerLookUI.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "play/player/walker/VaelWalker.h"
#include "services/text/VaelLoc.h"

namespace {

// Positions and sizes on the stage
constexpr float Left = VaelWorkshopKit::Margin, TitleY = 36, TitleHeight = 114, EditorY = 170;

} // namespace

VaelLockerLookUI::VaelLockerLookUI() {
    shade = 0; // the player must see the true colours
    fadeSeconds = 0.25f;
}

void VaelLockerLookUI::OnOpened() {
    editor.Open();
    auto& walker = *Object().Get<VaelWalker>();
    walker.BeginCloseUp(-walker.viewCamera->Object().ForwardAxis());
}

void VaelLockerLookUI::OnClosed() {
    editor.Flush();
    if (auto* walker = Object().Get<VaelWalker>()) walker->EndCloseUp();
}

void VaelLockerLookUI::Build() {
    VaelWorkshopKit kit;
    constexpr float Width = VaelAstronautEditor::Width;
    Element& title = kit.Plate(Stage(), "Title", Left, TitleY, Width, TitleHeight, true);
    kit.Head(title, VaelLoc::T("YOUR ASTRONAUT"), 32, 44, Width - 64, 0, 50);
    editor.Build(kit,
                 kit.Plate(Stage(), "Astronaut", Left, EditorY, Width, VaelAstronautEditor::Height, true));
    kit.KeyRow(Stage(), [] {
        return VaelWorkshopKit::Hints{
            {{VaelInput::Interact.Label(), VaelInput::Back.Label()}, VaelLoc::T("Done")}};
    });
}

/// Tab selects the next control, and Shift + Tab the one before.
void VaelLockerLookUI::ReadKeys() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (!keys || !keys->Pressed(Key::Tab)) return;
    std::vector<Selectable*> controls = Stage().Object().AllInChildren<Selectable>(false);
    if (keys->ShiftHeld()) std::ranges::reverse(controls);
    auto next = std::ranges::find(controls, EventSystem::Selected(),
                                  [](const Selectable* control) { return &control->Object(); });
    if (next == controls.end() || ++next == controls.end()) next = controls.begin();
    (*next)->Select();
}
