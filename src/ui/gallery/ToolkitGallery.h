#pragma once
#include "ui/workshop/VaelWorkshopKit.h"

/// Every control of the workshop kit in every state, and the small graphics, on one screen that works. Its
/// tabs switch the language.
class ToolkitGallery final : public Component {
    COMPONENT(ToolkitGallery);

public:
    void Update();

private:
    void OnEnabled() override;
    void OnDisabled() override;
    void Build();

    void AddLanguages(Element& stage);
    void AddButtons(Element& stage);
    void AddList(Element& stage);
    void AddTexts(Element& stage);
    void AddMeters(Element& stage);
    void AddPictures(Element& stage);

    VaelWorkshopKit kit;
    std::vector<VaelWorkshopKit::TabView> languages;
    EventToken languageChanged;
    Ref<Element> keys;
    int device = -1;
    int chosen = 1; // row of the list
    struct Row {
        Ref<Element> lift;
        Ref<Image> plate;
        Ref<Text> name;
        Ref<Element> pips;
        Ref<VaelWorkshopHover> hover;
    };
    std::vector<Row> rows;
};

/// Registers it as the scene "Gallery/Toolkit".
void RegisterToolkitGallery();
