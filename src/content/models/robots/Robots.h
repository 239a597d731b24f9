#pragma once

/// Registers the robots and their docks, under "Vael/Robots/".
void RegisterRobots();
