#include "screens/menus/AstronautScreen.h"
#include "services/text/VaelLoc.h"

void AstronautScreen::OnOpened() {
    FrontScreen::OnOpened();
    editor.Open();
}

void AstronautScreen::Build() {
    VaelSimpleKit kit;
    AddBand(kit);
    kit.Title(Frame(), VaelLoc::T("YOUR ASTRONAUT"), 40);
    VaelWorkshopKit workshop;
    Element& plate = workshop.Plate(Frame(), "Astronaut", VaelSimpleKit::Inset, 122,
                                    VaelAstronautEditor::Width, VaelAstronautEditor::Height, true);
    editor.Build(workshop, plate);
    AddFoot(kit);
}

void AstronautScreen::Animate() {
    FrontScreen::Animate();
    editor.Update();
}
