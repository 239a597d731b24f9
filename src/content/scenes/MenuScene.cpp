#include "content/scenes/MenuScene.h"
#include "content/astronaut/Astronaut.h"
#include "content/scenes/SceneSky.h"
#include "engine/audio/AudioListener.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scenes.h"
#include "play/audio/VaelMenuAudio.h"
#include "play/menus/VaelMenuStage.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/rocks/VaelRockKit.h"
#include "play/sky/VaelSolarSystem.h"
#include "rules/tools/GameTools.h"
#include "screens/menus/VaelMainMenu.h"
#include "services/session/VaelSession.h"

namespace {

// The astronaut stands at the origin, turned roughly towards the camera, which looks roughly along +z. In
// metres; `Plain` is the radius of the ground.
constexpr float MoonRadius = 2000, Plain = 900;
constexpr float ShadowsWithin = 30; // metres from the astronaut: shadows farther away are too small to see
constexpr Vec3 TowardsSun{-0.66f, 0.42f, -0.38f}, TowardsEarth{0.26f, 0.2f, 1};

/// Returns the height of the ground: a plain round the astronaut that curves like the moon, with hills
/// beyond.
float GroundAt(Vec2 p) {
    auto noise = [&](float size) { return GradientNoise(p.x / size + 37, p.y / size + 11) - 0.5f; };
    float far = Length(p), away = Smoothstep(3, 30, far);
    float hills = Smoothstep(70, 420, far) * std::max(noise(190) + 0.12f, 0.0f) * 110;
    return -far * far / (2 * MoonRadius) + hills + away * (noise(23) * 1.6f + noise(7) * 0.35f);
}

Vec3 GroundPoint(Vec2 p) { return {p.x, GroundAt(p), p.y}; }

std::shared_ptr<Mesh> MakeGround() {
    constexpr int Around = 112, Rings = 64;
    MeshData shape;
    auto add = [&](Vec2 p) {
        constexpr float Step = 0.2f;
        Vec3 along = GroundPoint(p + Vec2(Step, 0)) - GroundPoint(p - Vec2(Step, 0)),
             across = GroundPoint(p + Vec2(0, Step)) - GroundPoint(p - Vec2(0, Step));
        shape.positions.push_back(GroundPoint(p));
        shape.normals.push_back(Normalize(Cross(across, along)));
    };
    add(Vec2(0));
    for (int ring = 1; ring <= Rings; ring++) {
        float share = float(ring) / Rings, radius = 0.3f + Plain * share * share * share;
        for (int i = 0; i < Around; i++) {
            float angle = (float(i) + 0.5f * float(ring % 2)) * 2 * Pi / Around;
            add(Vec2(std::cos(angle), std::sin(angle)) * radius);
        }
    }
    auto at = [&](int ring, int i) { return uint32_t(ring == 0 ? 0 : 1 + (ring - 1) * Around + i % Around); };
    for (int ring = 0; ring < Rings; ring++) {
        for (int i = 0; i < Around; i++) {
            int shift = ring % 2; // every other ring is turned by half a step
            uint32_t a = at(ring, i), b = at(ring, i + 1), c = at(ring + 1, i + shift),
                     d = at(ring + 1, i + 1 + shift);
            for (uint32_t corner : {a, d, c}) shape.indices.push_back(corner);
            if (ring > 0)
                for (uint32_t corner : {a, b, d}) shape.indices.push_back(corner);
        }
    }
    return std::make_shared<Mesh>("menu ground", std::move(shape));
}

void AddGround() {
    auto dust = std::make_shared<Material>("Vael/MenuGround");
    dust->Set("_GroundTiles", Resources::Load<Texture>("Vael/GroundTiles"));
    SceneObject::Create("Ground").Add<MeshRenderer>(MakeGround(), dust).options.castShadows =
        CastShadows::Off;
}

void AddRocks() {
    auto kit = Resources::Load<VaelRockKit>("Vael/RockKit");
    SceneObject& rocks = SceneObject::Create("Rocks");
    SeededRandom random(5);
    auto between = [&](float low, float high) { return Lerp(low, high, random.NextFloat()); };
    for (int i = 0; i < 340; i++) {
        float far = 2.2f + 75 * std::pow(random.NextFloat(), 1.6f), angle = between(-0.35f, 1.35f) * Pi;
        Vec2 place(std::cos(angle) * far, std::sin(angle) * far);
        float size = std::pow(random.NextFloat(), 9.0f) * 1.5f + between(0.05f, 0.22f);
        bool inTheWay = place.y < 1 && std::abs(place.x) < 3.5f;
        if (inTheWay && size > 0.15f) continue;
        const auto& models = kit->Layer(size > 0.7f ? 2 : size > 0.25f ? 1 : 0);
        SceneObject& rock = SceneObject::Create("Rock", &rocks);
        rock.SetLocalPose(DVec3(GroundPoint(place) - Up * (0.08f * size)),
                          AxisTurn(Up, between(0, 360)) * AxisTurn(Right, between(-8, 8)), Vec3(size));
        auto& renderer =
            rock.Add<MeshRenderer>(models[size_t(random.Next(0, int(models.size())))], kit->material);
        if (far > ShadowsWithin || size < 0.12f) renderer.options.castShadows = CastShadows::Off;
    }
}

void AddMenuSky() {
    VaelSolarSystem& sky = AddSky({.sun = {TowardsSun, Colour::Bytes(255, 246, 232), 2.7f},
                                   // the Earth's light gives the astronaut a blue rim
                                   .earth = {TowardsEarth, Colour::Bytes(140, 180, 255), 0.5f},
                                   .above = Colour::Bytes(34, 38, 48),
                                   .around = Colour::Bytes(44, 46, 53),
                                   .below = Colour::Bytes(56, 55, 54)});
    sky.earthDirection = TowardsEarth;
    sky.earthAngularRadius = 4.6f;
    sky.earthLitFraction = 0.72f;
    sky.earthStartingLongitude = 200;
    sky.Object().SetActive(true);
}

VaelMenuStage& AddAstronautAndCamera() {
    SceneObject& body = SceneObject::Create("Astronaut");
    body.SetPose({0, double(GroundAt(Vec2(0))) + 1.0, 0}, AxisTurn(Up, 200));
    VaelPlayerVisual& visual = AddAstronaut(body);
    visual.state.grounded = true;
    std::span<const VaelToolDefinition> tools = GameTools();
    const VaelToolDefinition& tool = tools[size_t(random::Range(0, int(tools.size())))];
    if (tool.HeldInThirdPerson()) visual.state.tool = std::make_shared<VaelToolDefinition>(tool);

    SceneObject& eye = SceneObject::Create("Menu camera");
    eye.Add<AudioListener>();
    Camera& camera = eye.Add<Camera>();
    camera.main = true;
    camera.fieldOfView = 38;
    eye.Add<VaelMenuAudio>().musicVolume = 0.4f; // as loud as the radio in the game
    auto& stage = body.Add<VaelMenuStage>();
    stage.view = camera;
    stage.home = {{-0.15f, 1.25f, -4.9f}, 0.3f, 0};
    stage.panel = {{-0.4f, 1.3f, -5.6f}, 0.68f, 0};
    stage.closeUp = {{-0.1f, 1.7f, -2.4f}, 0.45f, 3};
    return stage;
}

void AddMenu(VaelMenuStage& stage) { SceneObject::Create("Menu").Add<VaelMainMenu>().stage = stage; }

Routine BuildMenu(SceneLoad&) {
    AddGround();
    AddRocks();
    AddMenuSky();
    AddMenu(AddAstronautAndCamera());
    co_return;
}

} // namespace

void RegisterMenuScene() { Scenes::Register(VaelSession::MenuScene, BuildMenu); }
