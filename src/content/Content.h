#pragma once

/// Registers all models, materials, sounds and scenes that the game makes in code, under the paths by which
/// it asks for them.
void RegisterContent();
