#pragma once

/// Shows an advert after a certain time of play, following a short countdown. Menus reset the time, other
/// screens only stop it. Owned by `VaelMobileServices`.
class TarvikGameplayAdTimer {
public:
    void Advance(float seconds); ///< adds game time; call this a few times a second
    void ResetTimer();

private:
    void StopCountdown();

    float elapsed = 0, countdown = -1; ///< seconds; `countdown` is below 0 while there is none
};
