#pragma once

// One function a family; `RegisterRobots` calls them all.
void RegisterRobotVacuums();
void RegisterRobotDocks();
void RegisterBigSweeper();
