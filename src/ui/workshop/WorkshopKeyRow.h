#pragma once
#include "ui/workshop/VaelWorkshopKit.h"

/// Fills a row of key hints anew whenever the printed prompts change, or its screen says that others hold.
class WorkshopKeyRow final : public Component {
    COMPONENT(WorkshopKeyRow);

public:
    void Follow(std::function<VaelWorkshopKit::Hints()> hints);
    void Renew() { shown = -1; } ///< other keys work now
    void LateUpdate();

private:
    std::function<VaelWorkshopKit::Hints()> hints;
    int shown = -1; ///< `VaelInput::DeviceVersion`
};
