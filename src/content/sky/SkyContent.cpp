#include "content/sky/SkyContent.h"
#include "Game.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

namespace {

// The picture's channels hold land, vegetation, city lights and ice, not colours. The sky's shader paints the
// Earth from them.
std::shared_ptr<Texture> ReadEarth() {
    TextureInfo info = Texture::ForPictures();
    info.format = TextureFormat::RGBA8;
    return std::make_shared<Texture>(
        "Earth", Picture::Decode(std::as_bytes(Resources::File("Vael/Earth.png")->Bytes())), info);
}

std::shared_ptr<Texture> DrawGalaxy() {
    RenderTextureInfo info{.width = 1024, .height = 160, .wrap = TextureWrap::Repeat};
    auto galaxy = std::make_shared<RenderTexture>("Galaxy", info);
    galaxy->Copy(Texture::White(), Material("Vael/Galaxy"));
    return galaxy;
}

} // namespace

void RegisterSky() {
    Resources::Register<Material>("Vael/Sky", [] {
        auto sky = std::make_shared<Material>("Vael/Sky");
        sky->Set("_Earth", ReadEarth());
        sky->Set("_Galaxy", DrawGalaxy());
        return sky;
    });
}
