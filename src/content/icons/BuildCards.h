#pragma once

/// Registers the pictures of pieces, machines and vehicles for the build menu and the garages' menu, as
/// textures and sprites under "BuildMenu/".
void RegisterBuildCards();
