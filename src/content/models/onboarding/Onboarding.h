#pragma once

/// Registers the field manual's notebook, "Vael/HowToPlay/Notebook", and what its pages are decorated with.
void RegisterFieldManual();
/// Registers the employment contract's clipboard, "Vael/Contract/Clipboard", and what is printed on its paper.
void RegisterContract();
void RegisterManualPictures();
void RegisterManualSounds();
