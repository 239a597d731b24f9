#pragma once

namespace engine {

/// The simulation of all bodies and colliders. It runs by itself once started; what the game needs of it are
/// `Body`, the colliders and `PhysicsQueries.h`.
class Physics {
public:
    /// Takes its places in the frame.
    static void Start();
};

} // namespace engine
