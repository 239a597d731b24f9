#pragma once

/// Registers the machines, solar panels and capsule catcher, under "Vael/Machines/".
void RegisterMachines();
