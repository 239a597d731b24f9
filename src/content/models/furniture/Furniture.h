#pragma once

/// Registers models of furniture, such as "Vael/Furniture/Seat" and `VaelKitchen::Model`.
void RegisterFurniture();

// Each of these is in a file of its own.
void RegisterSeat();
void RegisterSupplyWall();
void RegisterDepositIntake();
void RegisterKitchen();
void RegisterGameLounge();
void RegisterRadioStation();

/// Registers the dust that lies in the kiosk's mouth.
void RegisterIntakeDust();
inline constexpr const char* IntakeDust = "Vael/DepositIntake/Dust";
