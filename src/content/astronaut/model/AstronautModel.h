#pragma once

class Model;

/// The astronaut with his skeleton, in the pose of `AstronautBody.h`. His suit is the part "Suit", his gloves
/// are "Gloves", and his eyes show on "Visor".
void MakeAstronaut(Model& model);
