#pragma once

/// Registers pictures of models, as textures and sprites: "Vael/Icons/" and the model's own name.
void RegisterIcons();
