#pragma once
#include "ui/workshop/VaelWorkshopKit.h"

/// Keeps a row of key hints up to date: fills it again whenever the hints or the names of keys have changed.
class WorkshopKeyRow final : public Component {
    COMPONENT(WorkshopKeyRow);

public:
    void Follow(std::function<VaelWorkshopKit::Hints()> hints);
    void LateUpdate();

private:
    std::function<VaelWorkshopKit::Hints()> hints;
    VaelWorkshopKit::Hints shown;
    int shownDevice = -1; ///< `VaelInput::DeviceVersion` when the row was filled
};
