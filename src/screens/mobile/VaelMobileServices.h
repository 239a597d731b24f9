#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/tasks/Routine.h"
#include "screens/mobile/ads/TarvikGameplayAdTimer.h"

/// Runs adverts and statistics while the game runs. Not created on a desktop, or without `Vendors`.
class VaelMobileServices final : public Component {
    COMPONENT(VaelMobileServices);

public:
    static void Boot();
    void Update();

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    void EnterScene(const std::string& name);

    TarvikGameplayAdTimer timer;
    RoutineHandle arrival;
    float played = 0;    ///< game seconds since the last step
    double nextStep = 0; ///< unscaled time
};
