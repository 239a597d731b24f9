#pragma once

// One function a family of pieces; `RegisterBuildingKit` calls them all.
void RegisterDecks();
void RegisterWalls();
void RegisterFloors();
void RegisterStairs();
void RegisterCatwalks();
void RegisterRailing();
