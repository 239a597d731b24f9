#pragma once

class Model;

/// The pieces of the suit gear, each a part of its own, as they lie on the sculpted astronaut.
void MakeSuitGear(Model& model);
