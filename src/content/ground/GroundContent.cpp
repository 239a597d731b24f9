#include "content/ground/GroundContent.h"

#include "Game.h"
#include "engine/graphics/Material.h"
#include "engine/resources/Resources.h"

void RegisterGround() {
    Resources::Register<Material>("Vael/Ground", [] { return std::make_shared<Material>("Vael/Ground"); });
}
