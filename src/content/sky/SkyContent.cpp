#include "content/sky/SkyContent.h"

#include "Game.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

namespace {

// Coasts, climate, cities and ice as numbers, not colours: the shader paints the Earth from them.
std::shared_ptr<Texture> ReadEarth() {
    TextureInfo info = Texture::ForPictures();
    info.format = TextureFormat::RGBA8;
    return std::make_shared<Texture>(
        "Earth", Picture::Decode(std::as_bytes(Resources::File("Vael/Earth.png")->Bytes())), info);
}

} // namespace

void RegisterSky() {
    Resources::Register<Material>("Vael/Sky", [] {
        auto sky = std::make_shared<Material>("Vael/Sky");
        sky->Set("_Earth", ReadEarth());
        return sky;
    });
}
