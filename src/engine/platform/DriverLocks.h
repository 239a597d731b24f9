#pragma once

namespace engine {

/// Call this if the processor draws, and not a graphics card. From then on, a lock that another thread still
/// holds is only destroyed once it is free: Mesa's driver would write into freed memory otherwise.
void WaitForDriverLocks();

} // namespace engine
