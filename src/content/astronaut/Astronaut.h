#pragma once

class VaelPlayerVisual;
namespace engine {
class SceneObject;
}

/// Registers the model, "Vael/Astronaut".
void RegisterAstronaut();

/// Gives a body, whose middle is its object, the astronaut that others see.
VaelPlayerVisual& AddAstronaut(engine::SceneObject& body);
