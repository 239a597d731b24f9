#pragma once

class VaelPlayerVisual;
namespace engine {
class SceneObject;
}

/// Registers the model, "Vael/Astronaut".
void RegisterAstronaut();

/// Adds the astronaut's model to `body`, whose origin must be in the middle of the astronaut, not at the
/// feet.
VaelPlayerVisual& AddAstronaut(engine::SceneObject& body);
