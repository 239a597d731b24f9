#pragma once

/// Registers pictures that screens load by path, such as the wallet's coin and the dust behind menus.
void RegisterInterfacePictures();
