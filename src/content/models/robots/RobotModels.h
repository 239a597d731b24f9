#pragma once

// One function for each family; `RegisterRobots` calls them all.
void RegisterRobotVacuums();
void RegisterRobotDocks();
void RegisterBigSweeper();
