#pragma once

union SDL_Event;

namespace engine {

/// How long the player's input has waited for its frame. SDL stamps events when it fetches them, so once a
/// frame; X11 knows when a key really moved. Elsewhere nothing counts as late.
class EventAge {
public:
    static void Start();
    /// Looks at every event, in their order. Returns how many seconds old this one is.
    static double Of(const SDL_Event& event);
};

} // namespace engine
