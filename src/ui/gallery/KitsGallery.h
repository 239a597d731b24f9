#pragma once

/// Registers "Gallery/Kits": the interface's looks one after another, each with its controls. Tab switches to
/// the next: workshop, glass, main menu, survey.
void RegisterKitsGallery();
