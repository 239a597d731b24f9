#pragma once

union SDL_Event;

namespace engine {

/// Measures how long the player's input has waited for its frame. SDL stamps an event with the time when it
/// fetched it, which is once a frame; X11 stamps it when the key or button is really pressed. On other
/// systems, every age is 0.
class EventAge {
public:
    static void Start();
    /// Returns how many seconds an event has waited, at most 1. This is known for keys and mouse buttons;
    /// mouse movements, for example, give 0. Call it for every event, in order.
    static double Of(const SDL_Event& event);
};

} // namespace engine
