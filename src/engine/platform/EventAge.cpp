#include "engine/platform/EventAge.h"

#include <SDL.h>
#include <SDL_syswm.h> // defines macros such as `None`, which would break the header of `Key`
#include <algorithm>
#include <cstdint>
#include <optional>
#include <utility>

namespace engine {
namespace {

// Seconds. No event counts as older: if it waits longer, the player has seen the window hang.
constexpr double Oldest = 1;

struct State {
    /// When the next event happened, in milliseconds of the X server's clock.
    std::optional<uint32_t> happened;
    /// SDL's clock minus the server's, in milliseconds: the least difference so far, from the event that came
    /// fastest.
    std::optional<int32_t> ahead;
};
constinit State state;

#ifdef SDL_VIDEO_DRIVER_X11
std::optional<uint32_t> TimeOf(const SDL_SysWMmsg& message) {
    if (message.subsystem != SDL_SYSWM_X11) return {};
    const XEvent& event = message.msg.x11.event;
    if (event.type == KeyPress || event.type == KeyRelease) return uint32_t(event.xkey.time);
    if (event.type == ButtonPress || event.type == ButtonRelease) return uint32_t(event.xbutton.time);
    return {};
}
#else
std::optional<uint32_t> TimeOf(const SDL_SysWMmsg&) { return {}; }
#endif

} // namespace

void EventAge::Start() {
    state = {};
    // Asks for the X11 events, too. Each arrives right before the one that SDL makes from it.
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
}

double EventAge::Of(const SDL_Event& event) {
    if (event.type == SDL_SYSWMEVENT) {
        state.happened = TimeOf(*event.syswm.msg);
        return 0;
    }
    auto happened = std::exchange(state.happened, std::nullopt);
    if (!happened) return 0;
    auto late = int32_t(event.common.timestamp - *happened);
    state.ahead = std::min(state.ahead.value_or(late), late);
    return std::min((late - *state.ahead) / 1000.0, Oldest);
}

} // namespace engine
