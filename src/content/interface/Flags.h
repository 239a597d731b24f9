#pragma once

/// Registers the pictures of the language page: "Vael/UI/Flags/" plus a language's code, and
/// "Vael/UI/IconGlobe".
void RegisterFlags();
