#pragma once
class btCollisionShape;

// What happens where two colliders touch: who passes through whom, how surfaces combine, and who hears of it.
// For this folder.
namespace engine {

/// Makes the library ask us.
void UseContactRules();

/// Whether two colliders, known by their shapes, stop each other or notice each other at all.
bool MayTouch(const btCollisionShape* first, const btCollisionShape* second);

} // namespace engine
