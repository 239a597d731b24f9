#include "content/ground/GroundContent.h"

#include "Game.h"
#include "content/ground/RegolithTexture.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

void RegisterGround() {
    Resources::Register<Texture>("Vael/Regolith", MakeRegolithTexture);
    Resources::Register<Material>("Vael/Ground", [] {
        auto ground = std::make_shared<Material>("Vael/Ground");
        ground->Set("_Regolith", Resources::Load<Texture>("Vael/Regolith"));
        return ground;
    });
}
