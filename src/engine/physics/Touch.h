#pragma once

namespace engine {

class Collider;

/// What the `Touched` events of bodies and triggers report: a collider that touches another one. Each physics
/// step raises one event for each such pair: `Begin` at first, then `Stay`, and `End` when they part. The
/// touch of two solid colliders raises none while the bodies sleep. There is no `End` for colliders that were
/// destroyed, disabled or deactivated.
struct Touch {
    enum class Phase { Begin, Stay, End };
    Phase phase;
    Collider& own;
    Collider& other;
};

} // namespace engine
