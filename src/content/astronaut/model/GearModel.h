#pragma once

class Model;

/// The pieces of the suit gear, each a part of its own, placed as the sculpted astronaut wears them.
void MakeSuitGear(Model& model);
