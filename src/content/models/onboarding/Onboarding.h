#pragma once

/// Registers the field manual's notebook, "Vael/HowToPlay/Notebook", and what its pages are decorated with.
void RegisterFieldManual();
/// Registers the employment contract's clipboard, "Vael/Contract/Clipboard", its paper and its sounds.
void RegisterContract();
void RegisterManualPictures();
void RegisterManualSounds();
