#pragma once

/// Brings an advert after every stretch of play, with a short countdown before it. Menus end the stretch,
/// and a screen only holds it. Owned by `VaelMobileServices`.
class TarvikGameplayAdTimer {
public:
    void Advance(float seconds); ///< of game time, a few times a second
    void ResetTimer();

private:
    void StopCountdown();

    float elapsed = 0, countdown = -1; ///< seconds; below 0 while none runs
};
