#include "content/interface/InterfacePictures.h"
#include "content/kit/Bakery.h"
#include "content/materials/Grain.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "engine/ui/GraphicMesh.h"
#include "ui/workshop/SpritePainter.h"

namespace {

constexpr auto Cover = SpritePainter::Cover;

/// A minted coin with the crescent of the moon, lit from above.
Colour Coin(Vec2 p) {
    constexpr Colour Light = Colour::Bytes(255, 232, 142), Gold = Colour::Bytes(250, 184, 48),
                     Shadow = Colour::Bytes(178, 100, 18), Edge = Colour::Bytes(120, 62, 14);
    Vec2 from = p - 32.0f;
    float r = Length(from), up = from.y / std::max(r, 1.0f);
    Colour field = Lerp(Gold, Light, 0.35f + from.y / 64);
    // The raised rim catches the light at the top of its outer slope, and at the bottom of its inner one.
    Colour rim = Lerp(Gold, up > 0 ? Light : Shadow, std::abs(up) * 0.8f);
    Colour slope = Lerp(Gold, up < 0 ? Light : Shadow, std::abs(up) * 0.7f);
    Colour colour = Lerp(Lerp(rim, slope, Cover(r - 25.5f)), field, Cover(r - 23.5f));
    auto crescent = [](Vec2 at) {
        return std::min(Cover(Length(at) - 15), Cover(13 - Distance(at, Vec2(7, 3.5f))));
    };
    colour = Lerp(colour, Light, crescent(from + Vec2(0, 1.2f)));
    colour = Lerp(colour, Shadow, crescent(from));
    return Lerp(Edge, colour, Cover(r - 29.5f)).WithAlpha(Cover(r - 31));
}

Colour RoundedPlate(Vec2 p) {
    return Colour().WithAlpha(Cover(SpritePainter::Box(p, Vec2(24), Vec2(24), 16)));
}

Colour Disc(Vec2 p) { return Colour().WithAlpha(Cover(Distance(p, Vec2(64)) - 63)); }

/// Moon dust in slanting light, as a tile.
std::vector<uint8_t> Dust(float relief, float tone) {
    std::vector<uint8_t> texels = MakeGrain(Grain::Stone);
    for (size_t i = 0; i < texels.size(); i += 4) {
        float across = float(texels[i]) / 255 - 0.5f, up = float(texels[i + 1]) / 255 - 0.5f;
        float light = 0.78f + relief * (across - up) + tone * (float(texels[i + 2]) / 255 - 0.5f);
        uint32_t bytes = ColourBytes({light, light * 0.99f, light * 0.97f, 1});
        for (size_t channel = 0; channel < 4; channel++) texels[i + channel] = uint8_t(bytes >> 8 * channel);
    }
    return texels;
}

void RegisterDust(const std::string& path, float relief, float tone) {
    Bakery::Register(path, "interface", [=] { return Dust(relief, tone); });
    Resources::Register<Texture>(path, [path] {
        TextureInfo info = Texture::ForPictures();
        info.width = info.height = GrainSize;
        return std::make_shared<Texture>(path, info, std::as_bytes(Bakery::Load(path)->Bytes()));
    });
}

std::shared_ptr<Texture> DrawVaelMap() {
    RenderTextureInfo info{
        .width = 1024, .height = 512, .format = TextureFormat::RGBA8, .wrap = TextureWrap::Repeat};
    auto map = std::make_shared<RenderTexture>("Vael map", info);
    map->Copy(Texture::White(), Material("Vael/UI/NightSky/VaelMap"));
    return map;
}

} // namespace

void RegisterInterfacePictures() {
    Resources::Register<Sprite>("Vael/Hud/wallet_coin_icon",
                                [] { return SpritePainter::Make("wallet coin", Vec2(64), Vec4(0), Coin); });
    Resources::Register<Sprite>("VaelMobileRounded", [] {
        return SpritePainter::Make("rounded plate", Vec2(48), Vec4(18), RoundedPlate);
    });
    Resources::Register<Sprite>("Touch disc",
                                [] { return SpritePainter::Make("touch disc", Vec2(128), Vec4(0), Disc); });
    Resources::Register<Texture>("Vael/UI/NightSky/VaelMap", DrawVaelMap);
    RegisterDust("Loading/loading_dust", 1.2f, 0.5f);
    RegisterDust("Vael/UI/MenuDust", 0.8f, 0.35f);
}
