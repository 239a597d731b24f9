#pragma once

class Model;

/// Makes the astronaut with a skeleton, in the pose of `AstronautBody.h`. The suit consists of the parts
/// "Suit", "Trim" and "Gloves"; the eyes show on "Visor".
void MakeAstronaut(Model& model);
