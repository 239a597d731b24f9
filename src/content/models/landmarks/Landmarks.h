#pragma once

/// Registers the flag and the old landers and rovers of survey sites, under "Vael/Landmarks/".
void RegisterLandmarks();
