#pragma once

/// Registers the game's models, materials, pictures, sounds and scenes under their resource paths.
void RegisterContent();
