#pragma once

/// Registers the pictures that screens load by path: the wallet's coin, the dust behind menus and in
/// containers, and the rounded plate of the display over the game.
void RegisterInterfacePictures();
