#pragma once
class btCollisionShape;

// What happens where two colliders touch: whether they pass through each other, how their surfaces combine,
// and which touches are reported. Only meant for this folder.
namespace engine {

/// Makes the physics library follow these rules.
void UseContactRules();

/// Whether two colliders, given by their shapes, can touch at all. Those of the same body can't, nor can
/// those that ignore each other.
bool MayTouch(const btCollisionShape* first, const btCollisionShape* second);

} // namespace engine
