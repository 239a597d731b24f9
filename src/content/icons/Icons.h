#pragma once

/// Registers pictures of tools, capsules and suit gear, as textures and sprites under "Vael/Icons/" and
/// "Vael/Shop/".
void RegisterIcons();
