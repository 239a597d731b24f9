#include "content/models/furniture/Furniture.h"

void RegisterFurniture() {
    RegisterSeat();
    RegisterSupplyWall();
    RegisterDepositIntake();
    RegisterKitchen();
    RegisterGameLounge();
    RegisterRadioStation();
}
