#pragma once
#include "engine/maths/Colour.h"

/// Registers the field manual's notebook, "Vael/HowToPlay/Notebook", and what its pages are decorated with.
void RegisterFieldManual();
/// Registers the employment contract's clipboard, "Vael/Contract/Clipboard", and what is printed on its
/// paper.
void RegisterContract();
void RegisterManualPictures();
void RegisterManualSounds();

/// Registers a material of the field manual and the contract's clipboard: both shine as if they came from one
/// maker.
void RegisterStationeryLook(const char* path, engine::Colour colour, float gloss, float specular);
