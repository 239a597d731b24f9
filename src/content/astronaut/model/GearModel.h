#pragma once

class Model;

/// Makes the jetpack and the gravity boots. Each piece is a separate part, placed as the sculpted astronaut
/// wears it.
void MakeSuitGear(Model& model);
