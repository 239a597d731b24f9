#pragma once

/// Registers the machines of belts and power under "Vael/Machines/".
void RegisterMachines();
