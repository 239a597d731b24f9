#pragma once

/// The pictures of keys, mouse and pad buttons that prompts show, under "InputPrompts/". Mostly white, so
/// that they can be tinted.
void RegisterPromptPictures();
