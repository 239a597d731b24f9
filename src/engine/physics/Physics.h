#pragma once

namespace engine {

/// The simulation of all bodies and colliders, which runs by itself once started. The game uses `Body`, the
/// colliders and `PhysicsQueries.h` instead of this class.
class Physics {
public:
    /// Makes each frame run the simulation.
    static void Start();
};

} // namespace engine
