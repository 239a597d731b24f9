#pragma once

/// Registers the pictures of all that can be built, as sprites under "BuildMenu/".
void RegisterBuildCards();
