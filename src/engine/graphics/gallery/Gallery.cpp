#include "engine/graphics/gallery/Gallery.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/graphics/ModelMarks.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/Scenes.h"

namespace engine {
namespace {

std::shared_ptr<Material> Paint(Colour colour, float smoothness = 0.2f, float metallic = 0) {
    auto material = std::make_shared<Material>("Lit");
    material->Set("_BaseColor", colour);
    material->Set("_Smoothness", smoothness);
    material->Set("_Metallic", metallic);
    return material;
}

SceneObject& Put(const char* name, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, DVec3 at,
                 Vec3 scale = Vec3(1)) {
    SceneObject& object = SceneObject::Create(name);
    object.SetLocalPose(at, Quat(1, 0, 0, 0), scale);
    object.Add<MeshRenderer>(std::move(mesh), std::move(material));
    return object;
}

void PutCamera(DVec3 at, DVec3 target, float fieldOfView = 45) {
    SceneObject& object = SceneObject::Create("camera");
    object.SetPose(at, Look(Vec3(target - at)));
    Camera& camera = object.Add<Camera>();
    camera.main = true;
    camera.fieldOfView = fieldOfView;
    camera.nearPlane = 0.03f;
}

void PutSun(float height, float turn) {
    SceneObject& object = SceneObject::Create("sun");
    object.SetRotation(Euler({height, turn, 0}));
    Light& sun = object.Add<Light>();
    sun.kind = Light::Kind::Sun;
    sun.colour = Colour::Bytes(255, 250, 240);
    sun.intensity = 1.6f;
    sun.shadows = LightShadows::Soft;
    Environment& around = Environment::Current();
    SceneObject& earth = SceneObject::Create("earthshine");
    earth.SetRotation(Euler({50, turn + 140, 0}));
    Light& earthshine = earth.Add<Light>();
    earthshine.kind = Light::Kind::Sun;
    earthshine.colour = Colour::Bytes(150, 190, 255);
    earthshine.intensity = 0.035f;
    around = {};
    around.sky = std::make_shared<Material>("Stars");
    // The light from below is what the ground reflects: a fifth of the sun's.
    float back = 0.2f * sun.intensity * std::sin(height * DegreesToRadians);
    around.ambientSky = Colour::Bytes(34, 38, 48);
    around.ambientEquator = Colour::FromLinear(Vec4(Vec3(1, 0.96f, 0.9f) * (0.01f + back * 0.3f), 1));
    around.ambientGround = Colour::FromLinear(Vec4(Vec3(1, 0.96f, 0.9f) * back, 1));
}

/// Plain bodies on a plain under a low sun, 2 km from the world's centre.
Routine Bodies(SceneLoad&) {
    DVec3 ground(0, 2000, 0);
    Put("ground", std::make_shared<Mesh>("ground", GridMesh(Vec2(200), 40, 40)),
        Paint(Colour::Bytes(128, 126, 124), 0.05f), ground);
    Put("cube", Mesh::Cube(), Paint(Colour::Bytes(214, 120, 34)), ground + DVec3(-1.6, 0.5, 0.4));
    Put("ball", Mesh::Sphere(), Paint(Colour::Bytes(200, 204, 210), 0.75f, 1), ground + DVec3(0, 0.5, 0));
    Put("capsule", Mesh::Capsule(), Paint(Colour::Bytes(232, 234, 238), 0.6f), ground + DVec3(1.5, 1, 0.8));
    Put("post", Mesh::Cylinder(), Paint(Colour::Bytes(60, 110, 190), 0.4f), ground + DVec3(3, 1.5, 4),
        {0.2f, 1.5f, 0.2f});
    for (int i = 0; i < 12; i++) {
        Put("far cube", Mesh::Cube(), Paint(Colour::Bytes(150, 150, 156)),
            ground + DVec3(-14 + i * 3, 0.5 + i % 3 * 0.5, 12 + i * 4), Vec3(1, 1 + i % 3, 1));
    }
    PutSun(24, 70);
    PutCamera(ground + DVec3(0.6, 1.7, -5.5), ground + DVec3(0.3, 0.9, 0));
    co_return;
}

/// The height of a rolling plain with craters.
float Ground(Vec2 p) {
    float height = GradientNoise(p.x * 0.02f + 9, p.y * 0.02f + 4) * 9 +
                   GradientNoise(p.x * 0.11f, p.y * 0.11f) * 1.2f +
                   GradientNoise(p.x * 0.7f, p.y * 0.7f) * 0.14f;
    SeededRandom random(7);
    for (int i = 0; i < 160; i++) {
        float radius = 0.5f + 9 * std::pow(random.NextFloat(), 5.0f);
        Vec2 centre(random.NextFloat() * 200 - 100, random.NextFloat() * 200 - 100);
        float a = Length(p - centre) / radius;
        if (a < 1)
            height -= radius * 0.22f * (1 - a * a) - radius * 0.05f;
        else if (a < 1.8f)
            height += radius * 0.05f * std::pow((1.8f - a) / 0.8f, 2.0f);
    }
    return height;
}

/// A cratered plain with boulders under a low sun.
Routine Moonscape(SceneLoad&) {
    constexpr int Cells = 320;
    MeshData plain = GridMesh(Vec2(200), Cells, Cells);
    for (Vec3& p : plain.positions) { // finer towards the middle
        p.x *= 0.15f + 0.85f * std::abs(p.x) / 100;
        p.z *= 0.15f + 0.85f * std::abs(p.z) / 100;
        p.y = Ground({p.x, p.z});
    }
    RecalculateNormals(plain);
    DVec3 base(0, 2000, 0);
    auto soil = std::make_shared<Material>("GalleryGround");
    Put("ground", std::make_shared<Mesh>("ground", plain), soil, base);

    MeshData boulder = SphereMesh(0.5f, 24, 36);
    for (Vec3& p : boulder.positions) {
        p *= 0.75f + 0.7f * GradientNoise(p.x * 2.1f + 5 + p.z, p.y * 2.3f + 8 - p.z);
    }
    RecalculateNormals(boulder);
    AddLevels(boulder);
    auto rock = std::make_shared<Mesh>("boulder", boulder);
    SeededRandom random(3);
    for (int i = 0; i < 260; i++) {
        float size = 0.12f + 2.2f * std::pow(random.NextFloat(), 9.0f);
        Vec2 at(random.NextFloat() * 90 - 45, random.NextFloat() * 90 - 45);
        SceneObject& object = Put("boulder", rock, soil, base + DVec3(at.x, Ground(at) + size * 0.1f, at.y),
                                  Vec3(size, size * 0.8f, size));
        object.SetRotation(Euler({random.NextFloat() * 30, random.NextFloat() * 360, 0}));
    }
    Vec2 place(1.5f, 3);
    Put("case", std::make_shared<Mesh>("case", CubeMesh({1.1f, 0.7f, 0.7f})),
        Paint(Colour::Bytes(222, 126, 30), 0.45f), base + DVec3(place.x, Ground(place) + 0.33, place.y));
    PutSun(13, 55);
    PutCamera(base + DVec3(0, Ground({0, -4}) + 1.7, -4), base + DVec3(0.8, Ground({0, 10}) + 0.9, 10), 60);
    co_return;
}

/// Many lamps above cubes on a floor, at night. Every second cube takes the light of only half of them.
Routine Lamps(SceneLoad&) {
    Put("floor", std::make_shared<Mesh>("floor", GridMesh(Vec2(60), 20, 20)),
        Paint(Colour::Bytes(150, 150, 150), 0.5f), {0, 0, 0});
    for (int i = 0; i < 60; i++) {
        DVec3 at(-15 + i % 10 * 3.3, 0.5, -3 + i / 10 * 4);
        SceneObject& cube =
            Put("cube", Mesh::Cube(), Paint(Colour::Bytes(220, 220, 220), 0.5f), at, Vec3(0.8f, 1, 0.8f));
        cube.Get<MeshRenderer>()->options.lightMask = i % 2 ? 1 : 2;
        SceneObject& object = SceneObject::Create("lamp");
        object.SetPose(at + DVec3(1.6, 2.2, 0.5), Euler({90, 0, 0}));
        Light& lamp = object.Add<Light>();
        lamp.kind = i % 3 ? Light::Kind::Point : Light::Kind::Spot;
        lamp.colour = Colour::Hsv(float(i * 7 % 60) / 60, 0.6f, 1);
        lamp.range = 5;
        lamp.intensity = 3;
        lamp.mask = i % 4 < 2 ? 3 : 1;
    }
    // A strong spotlight to the left of the camera, whose shadows reach far.
    SceneObject& object = SceneObject::Create("headlight");
    object.SetPose(DVec3(-3, 1.6, -11), Look({0.25f, -0.08f, 1}));
    Light& headlight = object.Add<Light>();
    headlight.kind = Light::Kind::Spot;
    headlight.range = 45;
    headlight.intensity = 90;
    headlight.angle = 50;
    headlight.innerAngle = 25;
    headlight.shadows = LightShadows::Soft;
    Environment::Current() = {};
    Environment::Current().ambientSky = Colour::Bytes(20, 24, 36);
    PutCamera({2, 4.5, -12}, {1, 0.5, 6});
    co_return;
}

/// See-through, glowing and thin things: glass, a lamp brighter than white, a line, dust in the air.
Routine Effects(SceneLoad& load) {
    for (Routine base = Bodies(load); base.Step();) {
    }
    DVec3 ground(0, 2000, 0);
    auto glass = Paint(Colour::Bytes(150, 200, 230, 60), 0.95f);
    glass->SetKeyword("_SURFACE_TYPE_TRANSPARENT", true);
    Put("glass", Mesh::Sphere(), glass, ground + DVec3(0.5, 0.75, -1.6), Vec3(0.9f));

    auto lamp = Paint(Colour::Bytes(20, 20, 20));
    lamp->Set("_EmissionColor", Vec4(0.5f, 2.0f, 2.4f, 1) * 3.0f);
    Put("lamp", Mesh::Sphere(), lamp, ground + DVec3(-1.6, 1.15, 0.4), Vec3(0.25f));

    LineRenderer& ring = SceneObject::Create("ring").Add<LineRenderer>();
    for (int i = 0; i < 6; i++)
        ring.points.push_back(Vec3(ground) + Vec3(std::cos(float(i) * Pi / 3) * 2.4f, 0.12f,
                                                  std::sin(float(i) * Pi / 3) * 2.4f));
    ring.closed = true;
    ring.width = 0.06f;
    ring.cornerVertices = 2;
    ring.startColour = ring.endColour = Colour::Bytes(255, 180, 40);
    ring.SetMaterial(std::make_shared<Material>("Line"));

    ParticleEmitter& dust = SceneObject::Create("dust").Add<ParticleEmitter>();
    dust.SetMaterial(std::make_shared<Material>("Puff"));
    dust.size = {{{0, 0.4f}, {1, 1.6f}}, true};
    dust.alpha = {{{0, 0}, {0.1f, 1}, {1, 0}}};
    dust.force = {0, -1.62f, 0};
    for (uint32_t i = 0; i < 60; i++) {
        Vec3 way(std::sin(float(i) * 2.4f), 0.6f + float(i % 7) * 0.15f, std::cos(float(i) * 2.4f));
        dust.Emit({ground + DVec3(2.6, 0.1, -1.2), way * 0.7f, 2, Vec3(0.35f), Vec3(0, 0, float(i) * 40),
                   Colour{0.8f, 0.81f, 0.85f, 0.35f}, i});
    }
    co_return;
}

/// A hose on bones, a field of one-frame copies, and a screen that shows another camera's view.
Routine Machines(SceneLoad&) {
    DVec3 ground(0, 2000, 0);
    Put("ground", std::make_shared<Mesh>("ground", GridMesh(Vec2(200), 40, 40)),
        Paint(Colour::Bytes(128, 126, 124), 0.05f), ground);

    constexpr int Bones = 8;
    MeshData tube = CylinderMesh(0.12f, 3, 24);
    MeshData hose;
    for (int ring = 0; ring < 64; ring++) { // the cylinder's side, cut into rings
        for (int side = 0; side <= 24; side++) {
            Vec3 corner = tube.positions[size_t(25 * 2 + side)], normal = tube.normals[size_t(25 * 2 + side)];
            float along = float(ring) / 63, wave = 1 + 0.12f * std::cos(float(ring) * 2.1f),
                  bone = along * (Bones - 1);
            hose.positions.push_back({corner.x * wave, along * 3, corner.z * wave});
            hose.normals.push_back(normal);
            hose.bones.push_back({uint16_t(bone), uint16_t(std::min(int(bone) + 1, Bones - 1)), 0, 0});
            hose.weights.push_back({1 - (bone - std::floor(bone)), bone - std::floor(bone), 0, 0});
            if (ring == 63 || side == 24) continue;
            uint32_t a = uint32_t(ring * 25 + side), b = a + 25;
            hose.indices.insert(hose.indices.end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    }
    SceneObject& object = SceneObject::Create("hose");
    object.SetPosition(ground + DVec3(-1.2, 0.1, 1));
    SkinnedRenderer& skin = object.Add<SkinnedRenderer>();
    skin.mesh = std::make_shared<Mesh>("hose", hose);
    skin.SetMaterial(Paint(Colour::Bytes(230, 150, 40), 0.5f));
    std::vector<Ref<SceneObject>> bones;
    for (int i = 0; i < Bones; i++) {
        SceneObject& bone = SceneObject::Create("bone", i == 0 ? &object : bones.back().Get());
        if (i > 0) bone.SetLocalPosition({0, 3.0 / (Bones - 1), 0});
        bones.push_back(bone);
    }
    skin.Bind(bones);
    for (auto& bone : bones) bone->SetLocalRotation(Euler({0, 0, -17}));

    SceneObject& eye = SceneObject::Create("second camera");
    eye.SetPose(ground + DVec3(-4, 3, -2), Look({0.7f, -0.5f, 0.5f}));
    Camera& second = eye.Add<Camera>();
    second.use = CameraUse::Preview;
    second.target = std::make_shared<RenderTexture>(
        "second view",
        RenderTextureInfo{.width = 512, .height = 320, .filter = TextureFilter::Trilinear, .mips = true});
    auto screen = std::make_shared<Material>("Line");
    screen->Set("_MainTex", second.target);
    screen->SetQueue(DrawQueue::Opaque);
    Put("frame", Mesh::Cube(), Paint(Colour::Bytes(30, 32, 36), 0.6f), ground + DVec3(1.9, 1.2, 1.06),
        Vec3(1.72f, 1.12f, 0.1f));
    Put("screen", Mesh::Quad(), screen, ground + DVec3(1.9, 1.2, 1), Vec3(1.6f, 1, 1));

    static std::vector<Mat4> copies;
    copies.clear();
    for (int i = 0; i < 500; i++) {
        copies.push_back(Compose(Vec3(float(i % 50) * 0.5f - 12, 0.2f, float(i / 50) * 0.6f),
                                 Euler({0, float(i * 37), 0}), Vec3(0.2f)));
    }
    static auto paint = Paint(Colour::Bytes(190, 196, 205), 0.5f);
    static EventToken token;
    Graphics::BeforeCameras().Remove(token);
    token = Graphics::BeforeCameras().Add([scene = Ref<SceneObject>(object)] {
        if (scene)
            DrawInstances({Mesh::Capsule(), 0, paint, copies, DVec3(0, 2000, 4),
                           Bounds{Vec3(-13, 0, -1), Vec3(13, 1, 25)}});
    });
    PutSun(30, -40);
    PutCamera(ground + DVec3(0, 2.2, -4.5), ground + DVec3(0.2, 1.1, 1));
    co_return;
}

/// The marks over models. From the left: a hologram of something that isn't built yet, a thing that will be
/// removed, one that the player can use, and one that is being built.
Routine Marks(SceneLoad&) {
    DVec3 ground(0, 2000, 0);
    Put("ground", std::make_shared<Mesh>("ground", GridMesh(Vec2(200), 40, 40)),
        Paint(Colour::Bytes(128, 126, 124), 0.05f), ground);
    auto body = [&](double x, const std::shared_ptr<Material>& material) {
        SceneObject& whole =
            Put("body", Mesh::Capsule(), material, ground + DVec3(x, 1, 0), Vec3(0.8f, 1, 0.8f));
        SceneObject& arm =
            Put("arm", Mesh::Cube(), material, ground + DVec3(x, 1.2, 0), {1.3f, 0.25f, 0.25f});
        arm.SetParent(&whole, Keep::WorldPose);
        return Ref<SceneObject>(whole);
    };
    auto mark = [](const char* name) { return std::make_shared<Material>(name); };
    auto paint = Paint(Colour::Bytes(220, 216, 208), 0.4f), rising = std::make_shared<Material>(*paint);
    rising->SetKeyword("REVEAL", true);
    auto missing = mark("Vael/BuildRevealGhost");
    for (auto& material : {rising, missing}) {
        material->Set("_RevealCut", 1.1f);
        material->Set("_RevealOrigin", Vec4(Vec3(ground), 0));
        material->Set("_RevealAxis", Vec4(Up, 0));
    }
    static std::vector<std::pair<Ref<SceneObject>, std::shared_ptr<Material>>> marks;
    auto ghost = mark("Vael/Hologram");
    marks = {{body(-2.7, ghost), mark("Vael/BuildPreviewDepth")},
             {body(-0.9, paint), mark("Vael/RemoveHighlight")},
             {body(0.9, paint), mark("Vael/InteractionHighlight")},
             {body(2.7, rising), missing}};
    static EventToken token;
    Graphics::BeforeCameras().Remove(token);
    token = Graphics::BeforeCameras().Add([] {
        for (auto& [object, material] : marks) {
            if (object) DrawOver(*object, material);
        }
    });
    PutSun(30, -40);
    PutCamera(ground + DVec3(0, 1.9, -6.5), ground + DVec3(0, 1, 0));
    co_return;
}

} // namespace

void RegisterGraphicsGallery() {
    Scenes::Register("Gallery/Bodies", Bodies);
    Scenes::Register("Gallery/Moonscape", Moonscape);
    Scenes::Register("Gallery/Lamps", Lamps);
    Scenes::Register("Gallery/Machines", Machines);
    Scenes::Register("Gallery/Effects", Effects);
    Scenes::Register("Gallery/Marks", Marks);
}

} // namespace engine
