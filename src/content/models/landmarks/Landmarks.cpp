#include "content/models/landmarks/Landmarks.h"
#include "content/models/landmarks/LandmarkModels.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "play/map/landmarks/VaelLandmarkInteraction.h"
#include "play/map/landmarks/VaelLunarSite.h"
#include "rules/map/VaelLandmarks.h"

#include <array>

/// Registers each country's flag, as a picture for the cloth.
static void RegisterFlagPictures() {
    for (const VaelLandmark& landmark : VaelLandmarks::All()) {
        if (landmark.IsSite()) continue;
        std::string path = VaelLandmarks::FlagTexturePath + landmark.code;
        Resources::Register<Texture>(path, [path]() -> std::shared_ptr<Texture> {
            auto file = Resources::File(path + ".png");
            if (!file) return nullptr;
            TextureInfo info = Texture::ForPictures();
            info.wrap = TextureWrap::Clamp;
            return std::make_shared<Texture>(path, Picture::Decode(std::as_bytes(file->Bytes())), info);
        });
    }
}

void RegisterLandmarks() {
    RegisterFlagPictures();
    Resources::Register<Material>(material::Foil, [] {
        auto made = std::make_shared<Material>("Vael/Equipment");
        made->Set("_GrainMap", Resources::Load<Material>(material::Cloth)->GetTexture("_GrainMap"));
        made->Set("_GrainSize", 0.7f);
        made->Set("_BaseColor", Colour::Bytes(198, 138, 52));
        made->Set("_UnderColor", Colour::Bytes(150, 96, 40));
        made->Set("_Smoothness", 0.62f);
        made->Set("_Metallic", 0.7f);
        return made;
    });
    Resources::Register<Material>(material::FlagCloth, [] {
        auto made = std::make_shared<Material>("Lit");
        made->Set("_Smoothness", 0.12f);
        return made;
    });
    RegisterFlag();
    RegisterLanders();
    RegisterRovers();
}

void RegisterSite(const char* name, void (*make)(Model&)) {
    RegisterModel(std::string(VaelLandmarks::SiteModelPath) + name, "models/landmarks", make,
                  [](SceneObject& root) {
                      root.Add<VaelLandmarkInteraction>();
                      root.Add<VaelLunarSite>();
                  });
}

MeshData Wrapped(MeshData shape) {
    // Metres. Triangles are cut until no edge is longer than `Crinkle`; each wave then moves points by up to
    // `Deep`.
    constexpr float Crinkle = 0.17f, Deep = 0.011f;
    Divide(shape, Crinkle);
    Deform(shape, [](Vec3 p) {
        auto wave = [&](Vec3 way, float shift) {
            return std::sin(Dot(p, way) + shift + 1.7f * std::sin(Dot(p, way) * 0.37f));
        };
        return p + Vec3(wave({13, 19, -7}, 1) + wave({-23, 9, 15}, 2), wave({17, -11, 21}, 3),
                        wave({-9, 22, 14}, 4) + wave({19, 7, -25}, 5)) *
                       Deep;
    });
    return shape;
}

Contour Polygon(int corners, float radius, float round) {
    std::vector<Contour::Corner> outline;
    for (int i = 0; i < corners; i++) {
        float turn = 2 * 3.14159265f * float(i) / float(corners);
        outline.push_back({radius * std::cos(turn), radius * std::sin(turn), round});
    }
    return Contour::Outline(outline);
}

void AddStrut(ModelPart& part, const char* paint, Vec3 from, Vec3 to, float radius) {
    part.Add(paint, Tube(std::array{from, to}, radius));
}

void Around(int count, float first, const std::function<void(const Mat4&)>& add) {
    for (int i = 0; i < count; i++) add(Turned(Up, first + 360 * float(i) / float(count)));
}

void AddLeg(ModelPart& part, Vec3 hip, float away, float dish) {
    float turn = std::atan2(hip.x, hip.z) * 57.29578f, out = std::hypot(hip.x, hip.z);
    Mat4 at = Turned(Up, turn);
    auto strut = [&](const char* paint, Vec3 from, Vec3 to, float radius) {
        part.Add(paint, Tube(std::array{from, to}, radius), at);
    };
    Vec3 foot(0, 0.1f, away);
    strut(material::Foil, {0, hip.y, out}, foot, dish * 0.16f);
    for (float side : {-1.0f, 1.0f})
        strut(material::Dark, {side * out * 0.45f, hip.y * 0.62f, out * 0.8f},
              Lerp(foot, {0, hip.y, out}, 0.3f), dish * 0.09f);
    part.Add(
        material::Metal,
        Lathe(Contour::Profile({{dish * 0.7f, 0}, {dish, 0.09f, 0.02f}, {dish * 0.9f, 0.1f}, {0, 0.04f}})),
        at * At(0, 0, away));
}

void AddAntenna(ModelPart& part, float radius, const Mat4& at) {
    part.Add(material::White,
             Lathe(Contour::Profile({{0, 0},
                                     {radius * 0.6f, radius * 0.14f, radius},
                                     {radius, radius * 0.42f, 0.004f},
                                     {radius * 0.97f, radius * 0.44f, 0.004f},
                                     {radius * 0.55f, radius * 0.17f, radius},
                                     {0, radius * 0.05f}})),
             at);
    part.Add(material::Dark, Drum(radius * 0.03f, radius * 0.5f, 0.002f), at);
    part.Add(material::Metal, Ball(radius * 0.09f), at * At(0, radius * 0.5f, 0));
}

void AddCells(ModelPart& part, Vec2 size, const Mat4& at) {
    part.Add(material::Metal, Box({size.x, 0.02f, size.y}, 0.006f), at);
    IVec2 count(std::max(1, int(size.x / 0.24f)), std::max(1, int(size.y / 0.24f)));
    Vec2 cell = (size - Vec2(0.05f)) / Vec2(count);
    for (int x = 0; x < count.x; x++) {
        for (int z = 0; z < count.y; z++) {
            Vec2 middle = (Vec2(x, z) + 0.5f - Vec2(count) / 2.0f) * cell;
            part.Add(material::Solar, Box({cell.x - 0.02f, 0.034f, cell.y - 0.02f}, 0.004f),
                     at * At(middle.x, 0, middle.y));
        }
    }
}

void AddWheel(ModelPart& part, const char* tyre, Vec3 middle, float radius, float width) {
    Mat4 lying = At(middle) * Turned(Forward, 90) * At(0, -width / 2, 0);
    part.Add(tyre,
             Lathe(Contour::Profile({{radius * 0.86f, 0},
                                     {radius, width * 0.2f, width * 0.2f},
                                     {radius, width * 0.8f, width * 0.2f},
                                     {radius * 0.86f, width},
                                     {radius * 0.86f, 0}})),
             lying);
    for (float side : {0.02f, 0.98f})
        part.Add(material::Metal, Ring(radius * 0.84f, radius * 0.05f), lying * At(0, width * side, 0));
    for (int spoke = 0; spoke < 6; spoke++)
        part.Add(material::Metal, Box({radius * 1.7f, width * 0.3f, radius * 0.06f}, 0),
                 lying * At(0, width / 2, 0) * Turned(Up, 30 * float(spoke)));
    part.Add(material::Dark, Drum(radius * 0.24f, width * 1.1f, 0.01f), lying * At(0, -width * 0.05f, 0));
    for (int lug = 0; lug < 16; lug++)
        part.Add(tyre, Box({radius * 0.05f, width * 0.8f, radius * 0.1f}, 0),
                 lying * At(0, width / 2, 0) * Turned(Up, 22.5f * float(lug)) * At(radius * 1.01f, 0, 0));
}
