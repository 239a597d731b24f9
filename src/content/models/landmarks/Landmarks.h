#pragma once

/// Registers the flag and the survey sites' old landers, under "Vael/Landmarks/".
void RegisterLandmarks();
