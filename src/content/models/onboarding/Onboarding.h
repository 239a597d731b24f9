#pragma once

/// Registers the field manual's notebook, "Vael/HowToPlay/Notebook", and what its pages are decorated with.
void RegisterFieldManual();
void RegisterManualPictures();
void RegisterManualSounds();
