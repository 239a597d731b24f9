#include "content/materials/Materials.h"
#include "content/kit/Bakery.h"
#include "content/materials/Grain.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

namespace {

struct Look {
    const char* path;
    const char* shader;
    Colour colour;
    Grain grain;
    float grainSize = 0.3f; // metres
    float smoothness = 0.4f, metallic = 0, wear = 1, dusty = 1;
    Colour under = Colour::Bytes(150, 150, 152); // where it is worn away
    Vec4 glow{0};
};

const Look Looks[] = {
    {.path = material::White, .shader = "Vael/Equipment", .colour = Colour::Bytes(226, 221, 210), .grain = Grain::Paint, .smoothness = 0.5f},
    {.path = material::Orange, .shader = "Vael/Equipment", .colour = Colour::Bytes(236, 104, 28), .grain = Grain::Paint, .smoothness = 0.5f},
    {.path = material::Dark, .shader = "Vael/Equipment", .colour = Colour::Bytes(52, 54, 60), .grain = Grain::Plastic, .grainSize = 0.15f,
     .smoothness = 0.38f, .wear = 0.6f, .dusty = 1.1f, .under = Colour::Bytes(112, 113, 118)},
    {.path = material::Metal, .shader = "Vael/Equipment", .colour = Colour::Bytes(176, 177, 180), .grain = Grain::Metal, .smoothness = 0.62f,
     .metallic = 1, .wear = 0.5f, .dusty = 0.8f, .under = Colour::Bytes(215, 215, 216)},
    {.path = material::Rubber, .shader = "Vael/Equipment", .colour = Colour::Bytes(38, 38, 41), .grain = Grain::Rubber, .grainSize = 0.12f,
     .smoothness = 0.22f, .wear = 0.55f, .dusty = 1.2f, .under = Colour::Bytes(84, 84, 88)},
    {.path = material::Glass, .shader = "Vael/Glass", .colour = Colour::Bytes(190, 212, 222, 26), .grain = Grain::Paint},
    {.path = material::Lamp, .shader = "Vael/Equipment", .colour = Colour::Bytes(250, 245, 230), .grain = Grain::Paint, .wear = 0, .dusty = 0.3f,
     .glow = {3.0f, 2.7f, 2.1f, 1}},
    {.path = material::Screen, .shader = "Vael/Equipment", .colour = Colour::Bytes(14, 20, 26), .grain = Grain::Paint, .smoothness = 0.85f,
     .wear = 0, .dusty = 0.6f, .glow = {0.02f, 0.10f, 0.12f, 1}},
    {.path = material::Cloth, .shader = "Vael/Equipment", .colour = Colour::Bytes(222, 218, 209), .grain = Grain::Cloth, .grainSize = 0.12f,
     .smoothness = 0.12f, .wear = 0, .dusty = 1.1f},
    {.path = material::Bristle, .shader = "Vael/Equipment", .colour = Colour::Bytes(112, 106, 98), .grain = Grain::Hair, .grainSize = 0.05f,
     .smoothness = 0.3f,
     .wear = 0, .dusty = 1.2f},
    {.path = material::Dust, .shader = "Vael/Equipment", .colour = Colour::Bytes(142, 139, 135), .grain = Grain::Stone, .grainSize = 0.2f,
     .smoothness = 0.05f, .wear = 0, .dusty = 2},
    {.path = material::Rock, .shader = "Vael/Rock", .colour = Colour::Bytes(132, 131, 129), .grain = Grain::Stone, .grainSize = 0.9f},
};

std::string GrainPath(Grain grain) { return "Vael/Grain/" + std::to_string(int(grain)); }

std::shared_ptr<Texture> LoadGrain(const std::string& path) {
    TextureInfo info = Texture::ForPictures();
    info.width = info.height = GrainSize;
    info.format = TextureFormat::RGBA8;
    info.anisotropy = 4;
    return std::make_shared<Texture>(path, info, std::as_bytes(Bakery::Load(path)->Bytes()));
}

std::shared_ptr<Material> Make(const Look& look) {
    auto made = std::make_shared<Material>(look.shader);
    made->Set("_BaseColor", look.colour);
    made->Set("_GrainMap", Resources::Load<Texture>(GrainPath(look.grain)));
    made->Set("_GrainSize", look.grainSize);
    made->Set("_Smoothness", look.smoothness);
    made->Set("_Metallic", look.metallic);
    made->Set("_Wear", look.wear);
    made->Set("_Dusty", look.dusty);
    made->Set("_UnderColor", look.under);
    made->Set("_EmissionColor", look.glow);
    return made;
}

} // namespace

bool material::LetsLightThrough(std::string_view path) { return path == Glass; }

void RegisterMaterials() {
    for (Grain grain : {Grain::Paint, Grain::Plastic, Grain::Metal, Grain::Rubber, Grain::Cloth, Grain::Stone, Grain::Hair}) {
        Bakery::Register(GrainPath(grain), "materials", [grain] { return MakeGrain(grain); });
        Resources::Register<Texture>(GrainPath(grain), [grain] { return LoadGrain(GrainPath(grain)); });
    }
    for (const Look& look : Looks) Resources::Register<Material>(look.path, [&look] { return Make(look); });
}
