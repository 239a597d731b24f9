#pragma once
#include "ui/graphics/VaelUiGlobe.h"
#include "ui/graphics/VaelUiTexturedPanel.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

/// Shows the workshop kit's controls, buttons in every state, and shapes from `ui/graphics`, on one working
/// screen. Its tabs switch the language.
class ToolkitGallery final : public Screen {
    COMPONENT(ToolkitGallery, Screen);

    ToolkitGallery() { closedBy = nullptr; }

private:
    void OnStart() override { Open(); }
    void Build() override;
    void Animate() override;
    bool Back() override { return true; }

    void AddLanguages(Element& stage);
    void AddButtons(Element& stage);
    void AddList(Element& stage);
    void AddTexts(Element& stage);
    void AddMeters(Element& stage);
    void AddPictures(Element& stage);

    VaelWorkshopKit kit;
    std::vector<VaelWorkshopKit::TabView> languages;
    int chosen = 1; // row of the list
    Ref<VaelUiGlobe> globe;
    Ref<VaelUiTexturedPanel> belt;
    struct Row {
        Ref<Element> lift;
        Ref<Image> plate;
        Ref<Text> name;
        Ref<Element> pips;
        Ref<VaelWorkshopHover> hover;
    };
    std::vector<Row> rows;
};

/// Registers the scene "Gallery/Toolkit", which shows this screen.
void RegisterToolkitGallery();
