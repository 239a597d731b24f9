#pragma once
#include "engine/maths/Colour.h"

/// Registers the field manual's notebook, "Vael/HowToPlay/Notebook", its pictures and its sounds.
void RegisterFieldManual();
/// Registers the employment contract's clipboard, "Vael/Contract/Clipboard", and the pictures of its paper,
/// of the flag that sticks to it and of the stamp.
void RegisterContract();
/// `RegisterFieldManual` calls both of these.
void RegisterManualPictures();
void RegisterManualSounds();

/// Registers a material of the field manual or of the contract's clipboard. They share one shader, so that
/// both look like the work of one maker.
void RegisterStationeryLook(const char* path, engine::Colour colour, float gloss, float specular);
