#pragma once

/// The pictures that screens load by path: the coin of the wallet, the dust behind menus and in containers,
/// and the rounded plate of the display over the game.
void RegisterInterfacePictures();
