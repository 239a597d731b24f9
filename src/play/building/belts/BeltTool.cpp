#include "play/building/belts/BeltTool.h"
#include "engine/core/NotBuiltYet.h"

bool BeltTool::Begin() {
    NOT_BUILT_YET("belts can't be laid");
    return false;
}
void BeltTool::End() {}
bool BeltTool::Back() { return false; }
void BeltTool::ReadKeys() {}
void BeltTool::Aim() {}
VaelWorkshopKit::Hints BeltTool::Keys() const { return {}; }
