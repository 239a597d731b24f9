#pragma once

/// Registers the pictures of keys, mouse, gamepad and touch buttons that prompts show, under "InputPrompts/".
/// Most are nearly white, so that they can be tinted.
void RegisterPromptPictures();
