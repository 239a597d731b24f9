#pragma once

/// Registers all pieces of the building kit under "Vael/Building/".
void RegisterBuildingKit();
