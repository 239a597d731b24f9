#pragma once

class Model;

/// The astronaut with their skeleton, in the pose of `AstronautBody.h`. Their suit is the parts "Suit" and
/// "Trim", their gloves are "Gloves", and their eyes show on "Visor".
void MakeAstronaut(Model& model);
