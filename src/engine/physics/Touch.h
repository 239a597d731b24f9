#pragma once

namespace engine {

class Collider;

/// Two colliders that touch, as told in a physics step to those who listen to a body or a trigger. A touch
/// begins, stays in every further step, and ends; a sleeping body's touch pauses. Colliders that were
/// destroyed, disabled or deactivated send no end.
struct Touch {
    enum class Phase { Begin, Stay, End };
    Phase phase;
    Collider& own;
    Collider& other;
};

} // namespace engine
