#pragma once
#include "ui/screen/Screen.h"
#include "ui/survey/VaelSurveyKit.h"

/// Every control of the survey look, on one working screen.
class SurveyGallery final : public Screen {
    COMPONENT(SurveyGallery, Screen);

    SurveyGallery() {
        closedBy = nullptr;
        shade = 0;
    }

private:
    void OnStart() override { Open(); }
    void Build() override;
    void Animate() override;
    bool Back() override { return true; }

    std::vector<VaelSurveyKit::TabView> tabs;
    std::vector<VaelSurveyKit::RowView> rows;
    int page = 0, chosen = 1;
};

/// Registers the scene "Gallery/Survey", which shows this screen.
void RegisterSurveyGallery();
