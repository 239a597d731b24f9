#pragma once

// One function for each family of pieces; `RegisterBuildingKit` calls them all.
void RegisterDecks();
void RegisterWalls();
void RegisterFloors();
void RegisterStairs();
void RegisterCatwalks();
void RegisterRailing();
