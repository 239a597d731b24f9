#pragma once

/// Shows an advert after a certain time of play, following a short countdown. The pause menu resets that
/// time; other screens that stop the player also stop the time. Owned by `VaelMobileServices`.
class TarvikGameplayAdTimer {
public:
    void Advance(float seconds); ///< adds game time; call this a few times per second
    void ResetTimer();

private:
    void StopCountdown();

    float elapsed = 0, countdown = -1; ///< seconds; `countdown` is below 0 while there is none
};
