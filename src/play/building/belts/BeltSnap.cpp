#include "play/building/belts/BeltSnap.h"
#include "engine/core/NotBuiltYet.h"

bool BeltSnap::Find(int, Vec3) {
    NOT_BUILT_YET("machines don't join belts");
    return false;
}
void BeltSnap::Turn(int) {}
void BeltSnap::Release() { joins = false; }
Answer BeltSnap::Check() const { return Answer::No(); }
Answer BeltSnap::Build(PlayerId, Vec3) { return Answer::No(); }
void BeltSnap::Show(int, bool) {}
std::string BeltSnap::More() const { return {}; }
