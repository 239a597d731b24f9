#pragma once

/// Registers "Vael/ConveyorKit", of which all belts are made.
void RegisterBeltKit();
