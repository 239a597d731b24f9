#include "engine/platform/EventAge.h"

#include <SDL.h>
#include <SDL_syswm.h> // brings X11's macros along: not for files that know `Key::None`
#include <algorithm>
#include <cstdint>
#include <optional>
#include <utility>

namespace engine {
namespace {

constexpr double Oldest = 1; // seconds: whoever waits longer has seen the window hang

struct State {
    std::optional<uint32_t> happened; ///< the server's milliseconds, for the next event
    std::optional<int32_t> ahead;     ///< of the server's clock to ours, by the quickest event so far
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
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE); // each comes right before what SDL makes of it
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
