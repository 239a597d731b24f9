#pragma once

/// Registers the furniture of rooms, under "Vael/Furniture/" or the path by which its component asks for it.
void RegisterFurniture();

// Each in its own file
void RegisterSeat();
void RegisterSupplyWall();
void RegisterDepositIntake();
void RegisterKitchen();
void RegisterGameLounge();
void RegisterRadioStation();

/// Registers the dust that lies in the kiosk's mouth.
void RegisterIntakeDust();
inline constexpr const char* IntakeDust = "Vael/DepositIntake/Dust";
