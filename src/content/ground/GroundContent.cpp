#include "content/ground/GroundContent.h"
#include "Game.h"
#include "content/ground/GroundTiles.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

void RegisterGround() {
    ground_tiles::Register();
    Resources::Register<Texture>("Vael/GroundTiles", ground_tiles::Load);
    Resources::Register<Material>("Vael/Ground", [] {
        auto ground = std::make_shared<Material>("Vael/Ground");
        ground->Set("_GroundTiles", Resources::Load<Texture>("Vael/GroundTiles"));
        return ground;
    });
}
