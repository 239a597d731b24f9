#pragma once

/// Registers "Gallery/Kits": one look of the interface after the other, each with all of its controls. Tab
/// leads on: workshop, glass, main menu, survey.
void RegisterKitsGallery();
