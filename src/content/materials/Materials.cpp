#include "content/materials/Materials.h"
#include "content/kit/Bakery.h"
#include "content/materials/Grain.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

#include <algorithm>

namespace {

using material::Look;

const Look Looks[] = {
    {.path = material::White,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(206, 201, 190),
     .grain = Grain::Paint,
     .smoothness = 0.5f},
    {.path = material::Orange,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(202, 108, 20),
     .grain = Grain::Paint,
     .smoothness = 0.5f},
    {.path = material::Hull,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(184, 180, 171),
     .grain = Grain::Paint,
     .grainSize = 1.1f,
     .smoothness = 0.42f},
    {.path = material::RoomAfar,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(52, 46, 40),
     .grain = Grain::Paint,
     .grainSize = 1.1f,
     .smoothness = 0.6f,
     .wear = 0,
     .glow = {0.13f, 0.1f, 0.066f, 1}},
    {.path = material::Foot,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(62, 63, 68),
     .grain = Grain::Plastic,
     .grainSize = 1.1f,
     .smoothness = 0.3f,
     .wear = 0.6f,
     .under = Colour::Bytes(112, 113, 118)},
    {.path = material::Deck,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(112, 107, 101),
     .grain = Grain::Plastic,
     .grainSize = 0.9f,
     .smoothness = 0.35f,
     .wear = 0.6f},
    {.path = material::Dark,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(52, 54, 60),
     .grain = Grain::Plastic,
     .grainSize = 0.15f,
     .smoothness = 0.38f,
     .wear = 0.6f,
     .dusty = 1.1f,
     .under = Colour::Bytes(112, 113, 118)},
    {.path = material::Metal,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(192, 192, 194),
     .grain = Grain::Metal,
     .smoothness = 0.62f,
     .metallic = 0.8f,
     .wear = 0.5f,
     .dusty = 0.8f,
     .under = Colour::Bytes(215, 215, 216)},
    {.path = material::Rubber,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(38, 38, 41),
     .grain = Grain::Rubber,
     .grainSize = 0.12f,
     .smoothness = 0.22f,
     .wear = 0.55f,
     .dusty = 1.2f,
     .under = Colour::Bytes(84, 84, 88)},
    {.path = material::Glass,
     .shader = "Vael/Glass",
     .colour = Colour::Bytes(190, 212, 222, 26),
     .grain = Grain::Paint},
    {.path = material::Window,
     .shader = "Vael/Glass",
     .colour = Colour::Bytes(36, 46, 54, 20),
     .grain = Grain::Paint,
     .grainSize = 1.1f},
    {.path = material::Tinted,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(92, 62, 34),
     .grain = Grain::Paint,
     .grainSize = 1.1f,
     .smoothness = 0.9f,
     .metallic = 0.6f,
     .wear = 0},
    {.path = material::Solar,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(30, 36, 62),
     .grain = Grain::Paint,
     .smoothness = 0.85f,
     .metallic = 0.35f,
     .wear = 0,
     .dusty = 0.6f},
    {.path = material::Lamp,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(250, 245, 230),
     .grain = Grain::Paint,
     .wear = 0,
     .dusty = 0.3f,
     .glow = {3.0f, 2.7f, 2.1f, 1}},
    {.path = material::OrangeLamp,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(70, 24, 6),
     .grain = Grain::Paint,
     .wear = 0,
     .dusty = 0.3f,
     .glow = {0.4f, 0.15f, 0.012f, 1}},
    {.path = material::Screen,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(14, 20, 26),
     .grain = Grain::Paint,
     .smoothness = 0.85f,
     .wear = 0,
     .dusty = 0.6f,
     .glow = {0.02f, 0.10f, 0.12f, 1}},
    {.path = material::Cloth,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(222, 218, 209),
     .grain = Grain::Cloth,
     .grainSize = 0.12f,
     .smoothness = 0.12f,
     .wear = 0,
     .dusty = 1.1f},
    {.path = material::Bristle,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(112, 106, 98),
     .grain = Grain::Hair,
     .grainSize = 0.05f,
     .smoothness = 0.3f,
     .wear = 0,
     .dusty = 1.2f},
    {.path = material::Dust,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(142, 139, 135),
     .grain = Grain::Stone,
     .grainSize = 0.2f,
     .smoothness = 0.05f,
     .wear = 0,
     .dusty = 2},
    {.path = material::Stone,
     .shader = "Vael/Equipment",
     .colour = Colour::Bytes(124, 121, 118),
     .grain = Grain::Stone,
     .grainSize = 0.35f,
     .smoothness = 0.15f,
     .wear = 0.7f,
     .dusty = 0.9f,
     .under = Colour::Bytes(160, 157, 152)},
    {.path = material::DustFill,
     .shader = "Vael/DustFill",
     .colour = Colour::Bytes(146, 143, 139),
     .grain = Grain::Stone},
    {.path = material::Rock,
     .shader = "Vael/Rock",
     .colour = Colour::Bytes(131, 130, 130),
     .grain = Grain::Stone,
     .grainSize = 0.9f},
};

std::string GrainPath(Grain grain) { return "Vael/Grain/" + std::to_string(int(grain)); }

// A texture of loose dust or sand, as it lies in capsules
struct Fill {
    const char* path;
    Colour light, dark;
    int coarseness;
};
const Fill Fills[] = {{"Vael/Soil/dust", Colour::Bytes(166, 163, 159), Colour::Bytes(118, 115, 112), 40},
                      {"Vael/Soil/sand", Colour::Bytes(205, 186, 152), Colour::Bytes(140, 118, 88), 110}};

std::shared_ptr<Texture> LoadTile(const std::string& path, TextureFormat format) {
    TextureInfo info = Texture::ForPictures();
    info.width = info.height = GrainSize;
    info.format = format;
    info.anisotropy = 4;
    // Software rendering pays for each texel, and fine grain looks the same without blending two mip levels.
    if (Graphics::Software()) info.filter = TextureFilter::Bilinear;
    return std::make_shared<Texture>(path, info, std::as_bytes(Bakery::Load(path)->Bytes()));
}

// The looks in the table of `Paints`, in the order of its columns.
std::vector<const Look*> InTable() {
    std::vector<const Look*> looks;
    for (const Look& look : Looks) {
        if (std::string_view(look.shader) == "Vael/Equipment") looks.push_back(&look);
    }
    return looks;
}

std::shared_ptr<Material> MakePaints() {
    std::vector<const Look*> looks = InTable();
    std::vector<Vec4> texels;
    for (const Look* look : looks) texels.push_back(Vec4(Vec3(look->colour.Linear()), look->smoothness));
    for (const Look* look : looks) texels.push_back(Vec4(Vec3(look->under.Linear()), look->metallic));
    for (const Look* look : looks) texels.push_back(Vec4(Vec3(look->glow), look->grainSize));
    for (const Look* look : looks) texels.push_back({look->wear, look->dusty, 0, 0});
    TextureInfo info;
    info.width = int(looks.size());
    info.height = 4;
    info.format = TextureFormat::RGBA32F;
    info.filter = TextureFilter::Point;
    auto made = std::make_shared<Material>("Vael/Paints");
    made->Set("_GrainMap", Resources::Load<Texture>(GrainPath(Grain::Paint)));
    made->Set("_Paints", std::make_shared<Texture>("Vael/Paints", info, std::as_bytes(std::span(texels))));
    return made;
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
    if (made->Knows("_GroundTiles")) made->Set("_GroundTiles", Resources::Load<Texture>("Vael/GroundTiles"));
    if (made->Knows("_BaseMap")) made->Set("_BaseMap", Resources::Load<Texture>(Fills[0].path));
    return made;
}

} // namespace

bool material::LetsLightThrough(std::string_view path) { return path == Glass || path == Window; }

std::optional<float> material::InPaints(std::string_view path) {
    std::vector<const Look*> looks = InTable();
    for (size_t i = 0; i < looks.size(); i++) {
        if (looks[i]->path == path) return (float(i) + 0.5f) / float(looks.size());
    }
    return {};
}

const material::Look& material::FromPaints(float place) {
    static const std::vector<const Look*> looks = InTable();
    return *looks[std::min(size_t(place * float(looks.size())), looks.size() - 1)];
}

const material::Look* material::Find(std::string_view path) {
    auto found =
        std::find_if(std::begin(Looks), std::end(Looks), [&](const Look& look) { return look.path == path; });
    return found == std::end(Looks) ? nullptr : found;
}

void RegisterMaterials() {
    for (Grain grain : {Grain::Paint, Grain::Plastic, Grain::Metal, Grain::Rubber, Grain::Cloth, Grain::Stone,
                        Grain::Hair}) {
        Bakery::Register(GrainPath(grain), "materials", [grain] { return MakeGrain(grain); });
        Resources::Register<Texture>(GrainPath(grain),
                                     [grain] { return LoadTile(GrainPath(grain), TextureFormat::RGBA8); });
    }
    for (const Look& look : Looks) Resources::Register<Material>(look.path, [&look] { return Make(look); });
    Resources::Register<Material>(material::Paints, MakePaints);

    for (const Fill& fill : Fills) {
        Bakery::Register(fill.path, "materials",
                         [&fill] { return MakeSoil(fill.light, fill.dark, fill.coarseness); });
        Resources::Register<Texture>(fill.path,
                                     [&fill] { return LoadTile(fill.path, TextureFormat::Colour); });
    }
}
