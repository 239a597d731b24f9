#pragma once
#include "ui/workshop/VaelWorkshopKit.h"

/// Fills a row of key hints again whenever other keys work, or keys have other names.
class WorkshopKeyRow final : public Component {
    COMPONENT(WorkshopKeyRow);

public:
    void Follow(std::function<VaelWorkshopKit::Hints()> hints);
    void LateUpdate();

private:
    std::function<VaelWorkshopKit::Hints()> hints;
    VaelWorkshopKit::Hints shown;
    int shownDevice = -1; ///< `VaelInput::DeviceVersion`
};
