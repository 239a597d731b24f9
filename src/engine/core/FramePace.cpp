#include "engine/core/FramePace.h"

#include <cmath>
#include <utility>

namespace engine {

constexpr double Jitter = 0.25; // of a frame's length: more is another pace, or a frame that really took long
constexpr double Follow = 0.1;  // the share of a difference that each frame takes over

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
