#pragma once

/// Registers what stands in rooms, under "Vael/Furniture/".
void RegisterFurniture();
