#include "engine/core/FramePace.h"

#include <cmath>
#include <utility>

namespace engine {

// A frame isn't evened out if its length differs from the usual one by more than this share: the frame rate
// has changed, or the frame really took that long.
constexpr double Jitter = 0.25;
// By this share of the difference, each evened frame brings the usual length closer to the measured one, and
// the game's time closer to the real one.
constexpr double Follow = 0.1;

double FramePace::Even(double measured) {
    if (std::abs(measured - usual) > Jitter * usual) {
        usual = measured;
        return std::fmax(measured + std::exchange(owed, 0), 0);
    }
    usual += (measured - usual) * Follow;
    owed += measured - usual;
    double part = owed * Follow;
    owed -= part;
    return usual + part;
}

} // namespace engine
