#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "engine/core/NotBuiltYet.h"

Answer VaelPrototypeEquipment::Begin(int category, int row) {
    NOT_BUILT_YET("equipment can't be tried yet");
    return Answer::No();
}

void VaelPrototypeEquipment::ClearTests() {}
