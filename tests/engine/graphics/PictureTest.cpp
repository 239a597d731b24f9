// Draws small pictures with OpenGL in memory and checks a few pixels.
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/graphics/ReflectionProbe.h"
#include "engine/graphics/TextureArray.h"
#include "engine/graphics/gl/GlRehearsal.h"
#include "engine/graphics/gl/ProgramQueue.h"
#include "engine/maths/Rotation.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

using namespace engine;

class PictureTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        ASSERT_TRUE(Window::Open({"test", 160, 90, WindowMode::Windowed, true}));
        Graphics::Start();
        SetGraphicsSettings(InFull());
    }
    /// The settings for quick tests, but with the full computation of light.
    static GraphicsSettings InFull() {
        GraphicsSettings settings = GraphicsSettings::Plain();
        settings.simple = false;
        return settings;
    }
    static void TearDownTestSuite() {
        Scenes::UnloadAll();
        Graphics::Stop();
        Window::Close();
        SetGraphicsSettings({});
    }

    PictureTest() { Environment::Current() = {}; }
    ~PictureTest() override {
        for (auto& object : made) {
            if (object) object->DestroyNow();
        }
    }

    SceneObject& Make(DVec3 position, Quat rotation = Quat(1, 0, 0, 0)) {
        SceneObject& object = SceneObject::Create("test");
        object.SetPose(position, rotation);
        made.push_back(object);
        return object;
    }
    /// Makes a white floor 40 m wide, 2 km from the world's centre, and a camera that looks down on it from
    /// 10 m. The picture's upper edge is towards +z.
    void MakeFloor() {
        Make(Top + DVec3(0, 10, 0), Look(-Up, Forward)).Add<Camera>().main = true;
        Make(Top).Add<MeshRenderer>(std::make_shared<Mesh>("floor", GridMesh(Vec2(40), 4, 4)),
                                    std::make_shared<Material>("Lit"));
    }
    Light& MakeSun(Vec3 shinesTo) {
        Light& sun = Make({}, Look(shinesTo)).Add<Light>();
        sun.kind = Light::Kind::Sun;
        sun.shadows = LightShadows::Hard;
        return sun;
    }
    static Picture Draw() {
        Frame::Run(0.02);
        return Graphics::Capture();
    }

    static std::shared_ptr<CanvasMesh> MakePanel(float width, float height, uint32_t colour) {
        auto mesh = std::make_shared<CanvasMesh>();
        for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
            mesh->vertices.push_back(
                {Vec3(width * corner.x, height * corner.y, 0), Vec2(0), Vec4(0), colour});
        }
        mesh->indices = {0, 1, 2, 0, 2, 3};
        mesh->batches = {{0, 6, std::make_shared<Material>("ui/Default")}};
        return mesh;
    }

    static constexpr DVec3 Top{0, 2000, 0};
    std::vector<Ref<SceneObject>> made;
};

TEST_F(PictureTest, ShadowsFallAwayFromTheSun) {
    MakeFloor();
    MakeSun({1, -1, 0});
    Make(Top + DVec3(0, 1, 0)).Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"));
    Picture picture = Draw();
    // One metre on the floor is 7.8 pixels.
    EXPECT_GT(picture.At(80 - 16, 45).r, 0.6f) << "towards the sun";
    EXPECT_LT(picture.At(80 + 9, 45).r, 0.1f) << "behind the cube";
    EXPECT_GT(picture.At(80 + 24, 45).r, 0.6f) << "beyond the shadow";
}

TEST_F(PictureTest, ShadowsReachIntoThePictureFromBesideAndAbove) {
    MakeFloor();
    SceneObject& cube = Make(Top);
    auto& renderer = cube.Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"));
    Light& sun = MakeSun(-Up);
    for (Vec3 way : {Right, -Right, Forward, -Forward}) {
        sun.Object().SetRotation(Look(way - Up));
        for (float height : {6.0f, 14.0f}) { // the second one is above the camera
            Vec3 shadow = way * -3.0f;
            cube.SetPosition(Top + DVec3(shadow - (way - Up) * height));
            IVec2 pixel(80 + int(shadow.x * 7.8f), 45 + int(shadow.z * 7.8f));
            renderer.options.lightMask = 1;
            EXPECT_LT(Draw().At(pixel.x, pixel.y).r, 0.1f) << way.x << ", " << way.z << " from " << height;
            // The cube now stands in a room without sunlight, so it throws no shadow.
            renderer.options.lightMask = 2;
            sun.mask = 1;
            EXPECT_GT(Draw().At(pixel.x, pixel.y).r, 0.6f);
        }
    }
}

// Software rendering computes light in a simpler way. Players should hardly see the difference.
TEST_F(PictureTest, TheProcessorsPictureIsLikeTheFullOne) {
    MakeFloor();
    Light& sun = MakeSun({1, -1, 0});
    sun.intensity = 0.6f;
    Make(Top + DVec3(0, 1, 0)).Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"));
    Light& lamp = Make(Top + DVec3(5, 2, 3)).Add<Light>();
    lamp.colour = {1, 0.5f, 0.2f};
    lamp.intensity = 3;
    for (bool day : {true, false}) {
        sun.SetEnabled(day);
        Picture full = Draw();
        GraphicsSettings plain = GraphicsSettings::Plain();
        if (!day) plain.antiAliasing = AntiAliasing::Fine; // slow graphics cards may have it
        SetGraphicsSettings(plain);
        Picture simple = Draw();
        SetGraphicsSettings(InFull());
        for (IVec2 at :
             {IVec2(64, 45), IVec2(89, 45), IVec2(104, 45), IVec2(119, 68), IVec2(80, 45), IVec2(20, 10)}) {
            Colour a = full.At(at.x, at.y), b = simple.At(at.x, at.y);
            EXPECT_NEAR(a.r, b.r, 0.06f) << at.x << ", " << at.y << (day ? "" : ", by night");
            EXPECT_NEAR(a.b, b.b, 0.06f) << at.x << ", " << at.y << (day ? "" : ", by night");
        }
    }
}

// In rooms without sunlight, software rendering has its own shaders. They know only two colours of light for
// the whole room, and mix each lamp's colour from them.
TEST_F(PictureTest, TheProcessorsRoomsAreLitAsTheFullOnes) {
    MakeFloor();
    MakeSun({1, -1, 0}).mask = 1;
    made[1]->Get<MeshRenderer>()->options.lightMask = 2;
    auto add = [&](DVec3 place, Colour colour) -> Light& {
        Light& lamp = Make(Top + place, Look(-Up, Forward)).Add<Light>();
        lamp.colour = colour;
        lamp.intensity = 3;
        return lamp;
    };
    add({5, 2, 3}, {1, 0.5f, 0.2f});
    add({-5, 2, 3}, {0.2f, 0.4f, 1});
    add({0, 3, -3}, {1, 0.5f, 0.2f}).kind = Light::Kind::Spot;
    Picture full = Draw();
    SetGraphicsSettings(GraphicsSettings::Plain());
    Picture simple = Draw();
    SetGraphicsSettings(InFull());
    EXPECT_GT(full.At(119, 68).r, 0.4f);
    for (IVec2 at : {IVec2(119, 68), IVec2(41, 68), IVec2(80, 22), IVec2(80, 68), IVec2(140, 10)}) {
        Colour a = full.At(at.x, at.y), b = simple.At(at.x, at.y);
        EXPECT_NEAR(a.r, b.r, 0.08f) << at.x << ", " << at.y;
        EXPECT_NEAR(a.b, b.b, 0.08f) << at.x << ", " << at.y;
    }
}

// Software rendering computes the lamp beside the player's eyes separately. It must find that lamp whatever
// the order in which lamps were switched on.
TEST_F(PictureTest, TheProcessorKnowsThePlayersLampFromThoseOfFriends) {
    MakeFloor();
    auto wear = [&](DVec3 place) -> Light& {
        Light& lamp = Make(Top + place, Look(-Up, Forward)).Add<Light>();
        lamp.besideEye = true;
        lamp.intensity = 5;
        return lamp;
    };
    Light& own = wear({0, 9, 0});
    wear({5, 2, 3});
    SetGraphicsSettings(GraphicsSettings::Plain());
    Picture before = Draw();
    own.SetEnabled(false);
    own.SetEnabled(true);
    Picture after = Draw();
    SetGraphicsSettings(InFull());
    for (IVec2 at : {IVec2(80, 45), IVec2(119, 68), IVec2(20, 10)})
        EXPECT_NEAR(before.At(at.x, at.y).g, after.At(at.x, at.y).g, 0.005f) << at.x << ", " << at.y;
}

TEST_F(PictureTest, RoomsLightTheSidesThatFaceThem) {
    MakeFloor();
    DrawOptions& floor = made[1]->Get<MeshRenderer>()->options;
    for (bool plain : {false, true}) {
        SetGraphicsSettings(plain ? GraphicsSettings::Plain() : InFull());
        for (auto [sides, isLit] : {std::pair(side::Below, false), {side::Above, true}, {side::All, true}}) {
            floor.roomSides = sides;
            EXPECT_EQ(Draw().At(80, 45).g > 0.3f, isLit) << int(sides) << (plain ? ", plain" : "");
        }
    }
    SetGraphicsSettings(InFull());
}

TEST_F(PictureTest, WhatATurningEyeSeesIsBlurred) {
    Environment::Current().ambientSky = Environment::Current().ambientEquator = Colour{1, 1, 1};
    SceneObject& eye = Make(Top);
    eye.Add<Camera>().main = true;
    SceneObject& post = Make(Top + DVec3(0, 0, 10));
    post.SetLocalScale({0.4f, 5, 0.4f});
    post.Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"));
    auto width = [&](bool blurs) {
        GraphicsSettings settings = InFull();
        settings.motionVectors = blurs;
        SetGraphicsSettings(settings);
        eye.SetRotation(Euler({0, -3, 0}));
        Draw();
        eye.SetRotation(Euler({0, 3, 0}));
        Picture picture = Draw();
        int lit = 0;
        for (int x = 0; x < 160; x++) lit += picture.At(x, 45).r > 0.1f;
        return lit;
    };
    int sharp = width(false);
    EXPECT_GE(width(true), sharp + 2);
    SetGraphicsSettings(InFull());
}

TEST_F(PictureTest, LampsLightOnlyTheirMask) {
    MakeFloor();
    Light& lamp = Make(Top + DVec3(0, 2, 0)).Add<Light>();
    lamp.mask = 2;
    lamp.intensity = 4;
    EXPECT_LT(Draw().At(80, 45).g, 0.02f);
    lamp.mask = 3;
    EXPECT_GT(Draw().At(80, 45).g, 0.5f);
}

TEST_F(PictureTest, SpotsThrowShadowsOfTheirCasters) {
    MakeFloor();
    Light& spot = Make(Top + DVec3(-4, 4, 0), Look({1, -1, 0})).Add<Light>();
    spot.kind = Light::Kind::Spot;
    spot.intensity = 40;
    spot.range = 20;
    spot.angle = 80;
    auto& cube =
        Make(Top + DVec3(0, 0.5, 0)).Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"));
    cube.options.lightMask = 16;
    EXPECT_GT(Draw().At(80 + 6, 45).g, 0.5f);
    spot.shadows = LightShadows::Soft;
    EXPECT_LT(Draw().At(80 + 6, 45).g, 0.1f);
    spot.casterMask = ~16u;
    EXPECT_GT(Draw().At(80 + 6, 45).g, 0.5f);
}

// Shadow maps of lamps are kept while nothing moves. They must be drawn again when the cube moves.
TEST_F(PictureTest, LampsThatShineToAllSidesThrowShadows) {
    MakeFloor();
    Light& lamp = Make(Top + DVec3(0, 3, 0)).Add<Light>();
    lamp.intensity = 12;
    lamp.range = 20;
    SceneObject& cube = Make(Top);
    cube.Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"));
    for (auto [x, z] : {std::pair(-2, 0), {2, 0}, {0, -2}, {0, 2}, {0, 0}}) {
        cube.SetPosition(Top + DVec3(x, 1.5, z));
        IVec2 behind = IVec2(80, 45) + IVec2(x, z) * 15, before = IVec2(80, 45) - IVec2(x, z) * 15;
        lamp.shadows = LightShadows::Off;
        float lit = Draw().At(behind.x, behind.y).g;
        lamp.shadows = LightShadows::Soft;
        Picture picture = Draw();
        if (x || z) EXPECT_LT(picture.At(behind.x, behind.y).g, lit * 0.3f) << x << ", " << z;
        if (x || z) EXPECT_NEAR(picture.At(before.x, before.y).g, lit, 0.05f) << x << ", " << z;
    }
}

// Several frames are combined into one picture: things that move must neither smear nor leave anything
// behind.
TEST_F(PictureTest, SteadyPicturesFollowWhatMoves) {
    MakeFloor();
    Environment::Current().ambientSky = Environment::Current().ambientEquator = Colour{0.6f, 0.6f, 0.6f};
    auto dark = std::make_shared<Material>("Lit");
    dark->Set("_BaseColor", Colour{0.05f, 0.05f, 0.05f});
    SceneObject& fence = Make(Top + DVec3(-6, 1, 0));
    for (int i = 0; i < 8; i++) {
        SceneObject& post = SceneObject::Create("post", &fence);
        post.SetLocalPose({float(i) * 0.8f, 0, 0}, Quat(1, 0, 0, 0), {0.4f, 0.4f, 4});
        post.Add<MeshRenderer>(Mesh::Cube(), dark);
    }
    GraphicsSettings settings = InFull();
    settings.antiAliasing = AntiAliasing::Temporal;
    SetGraphicsSettings(settings);
    // Returns the contrast in the middle of the fence.
    auto contrast = [&](const Picture& picture) {
        int middle = int(80 + (fence.Position().x + 2.8f) * 8.66f);
        float low = 1, high = 0;
        for (int x = middle - 8; x < middle + 8; x++) {
            low = std::min(low, picture.At(x, 45).g);
            high = std::max(high, picture.At(x, 45).g);
        }
        return high - low;
    };
    for (int i = 0; i < 20; i++) Draw();
    float still = contrast(Draw());
    EXPECT_GT(still, 0.3f);
    for (int i = 0; i < 20; i++) {
        fence.SetPosition(fence.ExactPosition() + DVec3(0.23, 0, 0));
        Draw();
    }
    EXPECT_GT(contrast(Draw()), still * 0.75f);

    fence.SetPosition(fence.ExactPosition() + DVec3(0, 0, 30)); // out of sight
    Draw();
    Picture after = Draw();
    EXPECT_NEAR(after.At(70, 45).g, after.At(20, 45).g, 0.03f);
    SetGraphicsSettings(InFull());
}

TEST_F(PictureTest, ThingsShadeWhatTheyTouch) {
    MakeFloor();
    Environment::Current().ambientSky = Environment::Current().ambientEquator = Colour{0.6f, 0.6f, 0.6f};
    Make(Top + DVec3(0, 0.5, 0)).Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"));
    GraphicsSettings settings = InFull();
    settings.contactShade = true;
    SetGraphicsSettings(settings);
    Colour before = Draw().At(87, 45);
    Environment::Current().contactShade = 1.5f;
    Picture picture = Draw();
    EXPECT_LT(picture.At(87, 45).g, before.g * 0.98f) << "beside the cube";
    EXPECT_NEAR(picture.At(140, 45).g, before.g, 0.01f) << "on the open floor";
    SetGraphicsSettings(InFull());
}

TEST_F(PictureTest, PolishedThingsMirrorTheirRoom) {
    auto paint = [](Colour colour, float smooth) {
        auto made = std::make_shared<Material>("Lit");
        made->Set("_BaseColor", colour);
        made->Set("_Smoothness", smooth);
        made->Set("_Metallic", smooth);
        return made;
    };
    Environment::Current().ambientSky = Environment::Current().ambientEquator =
        Environment::Current().ambientGround = Colour{0.8f, 0.8f, 0.8f};
    // The player looks at a ball, between a red wall on the left and a blue one on the right.
    Make(Top + DVec3(0, 0, -3)).Add<Camera>().main = true;
    Make(Top).Add<MeshRenderer>(Mesh::Sphere(), paint({1, 1, 1}, 1));
    for (float side : {-1.0f, 1.0f}) {
        SceneObject& wall = Make(Top + DVec3(side * 5, 0, 0));
        wall.SetLocalScale({0.2f, 10, 10});
        wall.Add<MeshRenderer>(Mesh::Cube(), paint(side < 0 ? Colour{1, 0, 0} : Colour{0, 0, 1}, 0));
    }
    ReflectionProbe& probe = Make(Top + DVec3(0, 0, -1)).Add<ReflectionProbe>();
    probe.centre = {0, 0, 1};
    probe.size = Vec3(9.8f);
    for (int i = 0; i < 6; i++) Draw();
    Picture picture = Draw();
    Colour left = picture.At(80 - 10, 45), right = picture.At(80 + 10, 45);
    EXPECT_GT(left.r, left.b + 0.2f);
    EXPECT_GT(right.b, right.r + 0.2f);
}

TEST_F(PictureTest, EffectsSeeTheFinishedPictureBeforeCanvases) {
    MakeFloor();
    Environment::Current().ambientSky = Colour{1, 1, 1};
    Make(Top + DVec3(0, 1, 0))
        .Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"))
        .values.Set("_BaseColor", Colour{1, 0, 0});
    auto half = std::make_shared<RenderTexture>(
        "half", RenderTextureInfo{.width = 80, .height = 45, .format = TextureFormat::RGBA8});
    auto token = Graphics::AfterCamera().Add(
        [&](Camera&, const std::shared_ptr<Texture>& picture) { half->Copy(picture); });
    Draw();
    Graphics::AfterCamera().Remove(token);
    auto texels = half->Read();
    size_t middle = (22 * 80 + 40) * 4;
    EXPECT_GT(int(texels[middle]), 200);
    EXPECT_LT(int(texels[middle + 1]), 60);
    EXPECT_GT(int(texels[middle + 4 * 15 + 1]), 200);
}

TEST_F(PictureTest, ValuesOfARendererStandInPlaceOfTheMaterials) {
    MakeFloor();
    Environment::Current().ambientSky = Environment::Current().ambientEquator = Colour{0.7f, 0.7f, 0.7f};
    auto paint = std::make_shared<Material>("Lit");
    auto& left = Make(Top + DVec3(-2, 1, 0)).Add<MeshRenderer>(Mesh::Cube(), paint);
    Make(Top + DVec3(2, 1, 0)).Add<MeshRenderer>(Mesh::Cube(), paint);
    left.values.Set("_BaseColor", Colour{1, 0, 0});
    Picture picture = Draw();
    EXPECT_LT(picture.At(80 - 17, 45).g, 0.2f);
    EXPECT_GT(picture.At(80 + 17, 45).g, 0.5f);
}

TEST_F(PictureTest, ABrokenShaderIsLoudAndNamed) {
    MakeFloor();
    auto file = std::filesystem::path(Application::Facts().assetFolder) / "shaders/BrokenForTest.glsl";
    std::ofstream(file) << "void FillSurface(inout Surface s) {\n    s.colour = vec3(nothing);\n}\n";
    auto broken = std::make_shared<Material>("BrokenForTest");
    std::filesystem::remove(file);
    Make(Top + DVec3(0, 1, 0)).Add<MeshRenderer>(Mesh::Cube(), broken);

    LogCapture log;
    Picture picture = Draw();
    EXPECT_TRUE(log.Contains("shaders/BrokenForTest.glsl:2"));
    float red = 0;
    for (int x = 77; x < 84; x++) red = std::max(red, picture.At(x, 45).r - picture.At(x, 45).g);
    EXPECT_GT(red, 0.5f);
}

TEST_F(PictureTest, AllShadersAreSound) {
    LogCapture log;
    Graphics::WarmUp();
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << (log.Lines().empty() ? "" : log.Lines()[0].text);
}

// `LookRound` makes the shader programs for every material in the scene, in any light. So none is missing
// when a lamp comes near later, when shadows appear, or at night.
TEST_F(PictureTest, AfterALookRoundNoProgramIsMissing) {
    SetGraphicsSettings(GraphicsSettings::Plain());
    MakeFloor();
    Light& sun = MakeSun({1, -1, 0});
    Make(Top + DVec3(0, 1, 0)).Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Vael/Rock"));
    while (Graphics::LookRound() < 1) Draw();
    LogCapture log;
    Draw();
    Make(Top + DVec3(1, 2, 0)).Add<Light>();
    Draw();
    sun.SetEnabled(false);
    Draw();
    EXPECT_FALSE(log.Contains("not made ahead"));
    Make(Top + DVec3(3, 1, 0)).Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Vael/Glass"));
    Draw();
    SetGraphicsSettings(InFull());
    EXPECT_TRUE(log.Contains("not made ahead")) << "nobody could know of it";
}

// Nothing in the scene looks like stirred-up dust until somebody sweeps, perhaps beside a building's lamps.
TEST_F(PictureTest, DustIsMadeAheadForAnyLight) {
    SetGraphicsSettings(GraphicsSettings::Plain());
    GlTools tools(GlTools::Use::Pictures, GlobalValues());
    GlRehearsal rehearsal(tools);
    for (const GlRehearsal::Program& program : GlRehearsal::AllPrograms(true)) {
        if (program.shader != "Vael/BrushDust") continue;
        rehearsal.Draw(program);
        auto shader = Shader::Find(program.shader);
        EXPECT_TRUE(tools.shaders.Has({.shader = shader.get(), .view = program.way})) << program.way;
    }
    SetGraphicsSettings(InFull());
}

// Shader programs that the driver doesn't have on disk are first made by other threads, which draw something
// with each. These threads must leave the game's textures alone, so that its own renderer still uploads all
// texels.
TEST_F(PictureTest, ThreadsDrawWithProgramsBeforeTheGameDoes) {
    if (std::thread::hardware_concurrency() < 2) GTEST_SKIP();
    constexpr std::array<uint8_t, 4> Texel{255, 0, 0, 255};
    auto texture = std::make_shared<Texture>("red", TextureInfo{}, std::as_bytes(std::span(Texel)));
    auto material = std::make_shared<Material>("Lit");
    material->Set("_BaseMap", texture);
    GatheredItem item{Mesh::Cube().get(), material.get(), nullptr, nullptr, 0, 1, 1, 0, 0, 1, false};
    auto all = Rehearsal::Of({&item, 1}, Rehearsal::When::Now);
    ASSERT_FALSE(all.empty());

    auto game = std::this_thread::get_id();
    std::atomic<int> ahead = 0, late = 0, untouched = 0;
    ProgramQueue queue;
    queue.Begin({4, [&](GlRehearsal& on) {
                     bool here = std::this_thread::get_id() == game;
                     if (here && ahead < 4) late++;
                     if (here && late == 0 && texture->Changed()) untouched++;
                     on.Draw(*all[0]);
                     if (!here) ahead++;
                 }});
    queue.GetHelp();
    GlTools tools(GlTools::Use::Pictures, GlobalValues());
    GlRehearsal rehearsal(tools);
    while (queue.Go(rehearsal, 10) < 1) {
    }
    EXPECT_EQ(ahead, 4);
    EXPECT_EQ(late, 0);
    EXPECT_EQ(untouched, 1) << "then the game's renderer takes its texels";
}

TEST_F(PictureTest, WhoeverQuitsWhileThreadsMakeProgramsTakesNothingFromThem) {
    if (std::thread::hardware_concurrency() < 2) GTEST_SKIP();
    auto things = std::make_shared<int>();
    std::weak_ptr<int> known = things;
    std::atomic<bool> begun = false, kept = false;
    {
        ProgramQueue queue;
        queue.Begin({2, [&, things = std::move(things)](GlRehearsal&) {
                         begun = true;
                         std::this_thread::sleep_for(std::chrono::milliseconds(50));
                         kept = !known.expired();
                     }});
        queue.GetHelp();
        while (!begun) std::this_thread::yield();
    }
    EXPECT_TRUE(kept);
}

TEST_F(PictureTest, CanvasesAreClippedAndInOrder) {
    struct Panel {
        Rect area, clip;
        uint32_t colour;
        int order;
    };
    Panel panels[] = {{{0, 0, 160, 90}, {0, 0, 80, 90}, 0xff0000ff, 5}, {{0, 0, 160, 90}, {}, 0xff00ff00, 1}};
    auto show = [&] {
        for (const Panel& panel : panels) {
            auto mesh = MakePanel(panel.area.width, panel.area.height, panel.colour);
            mesh->batches[0].clip = panel.clip;
            mesh->batches[0].clipped = panel.clip.width > 0;
            ShowCanvas({mesh, panel.order});
        }
    };
    auto token = Graphics::BeforeCameras().Add(show);
    Picture picture = Draw();
    Graphics::BeforeCameras().Remove(token);
    EXPECT_EQ(picture.At(40, 45), Colour::Bytes(255, 0, 0));
    EXPECT_EQ(picture.At(120, 45), Colour::Bytes(0, 255, 0));
}

TEST_F(PictureTest, CanvasesStandInTheWorldBehindWhatHidesThem) {
    MakeFloor();
    Environment::Current().ambientSky = Colour{1, 1, 1};
    Make(Top + DVec3(1, 4, 0)).Add<MeshRenderer>(Mesh::Cube(), std::make_shared<Material>("Lit"));
    DMat4 lying(Compose(Vec3(0), AxisTurn(Right, 90), Vec3(0.01f))); // one unit is a centimetre
    lying[3] = DVec4(Top + DVec3(-2, 1, -1), 1);
    auto token = Graphics::BeforeCameras().Add([&] {
        ShowCanvas({MakePanel(400, 200, 0xff00ff00), 0, false, Mat4(1), lying, 5});
    });
    Picture picture = Draw();
    Camera::Main()->layers = ~(1u << 5);
    Picture without = Draw();
    Graphics::BeforeCameras().Remove(token);
    EXPECT_LT(picture.At(80 - 9, 45).r, 0.3f) << "the canvas";
    EXPECT_GT(picture.At(80 + 13, 45).r, 0.7f) << "the cube above it";
    EXPECT_GT(picture.At(80 - 30, 45).r, 0.7f) << "the floor beside it";
    EXPECT_GT(without.At(80 - 9, 45).r, 0.7f) << "a camera that doesn't see its layer";
}

TEST_F(PictureTest, RenderTexturesAreDrawnInOrderAndReadBack) {
    auto target = std::make_shared<RenderTexture>(
        "ink", RenderTextureInfo{.width = 8, .height = 4, .format = TextureFormat::RGBA8});
    uint8_t texels[] = {10, 20, 30, 255};
    auto source = std::make_shared<Texture>("source", TextureInfo{}, std::as_bytes(std::span(texels)));
    target->Clear({1, 0, 0, 1});
    Mat4 leftHalf = Compose(Vec3(0.25f, 0.5f, 0), Quat(1, 0, 0, 0), Vec3(0.5f, 1, 1));
    Material copy("Finish/Copy");
    copy.Set("_MainTex", std::shared_ptr<Texture>(source));
    target->Draw(Mesh::Quad(), copy, leftHalf);
    copy.Set("_MainTex", Texture::White()); // too late to change the draw above
    auto result = target->Read();
    ASSERT_EQ(result.size(), 8u * 4 * 4);
    EXPECT_EQ(int(result[1]), 20);
    EXPECT_EQ(int(result[7 * 4]), 255);
    EXPECT_EQ(int(result[7 * 4 + 1]), 0);
}

TEST_F(PictureTest, ATextureWithoutRoomIsNamedOnce) {
    MakeFloor();
    Environment::Current().ambientSky = Colour{1, 1, 1};
    auto paint = std::make_shared<Material>("Lit");
    paint->Set("_BaseMap", std::make_shared<Texture>(
                               "far too large", TextureInfo{.width = 1 << 20, .height = 4, .keep = false}));
    Make(Top + DVec3(0, 1, 0)).Add<MeshRenderer>(Mesh::Cube(), paint);
    LogCapture log;
    Draw();
    EXPECT_GT(Draw().At(80, 45).g, 0.5f);
    EXPECT_EQ(log.Count(LogLevel::Error), 1);
    EXPECT_TRUE(log.Contains("far too large"));
}

TEST_F(PictureTest, ChangesThatNobodySeesDoNotPileUp) {
    auto texture = std::make_shared<Texture>("out of sight", TextureInfo{.keep = false});
    uint8_t texels[] = {10, 20, 30, 255};
    Graphics::SkipDrawCalls(true); // as in a minimised window
    for (int i = 0; i < 3; i++) {
        texture->SetTexels(0, 0, 1, 1, std::span<const uint8_t>(texels));
        UploadTexture(texture);
        Draw();
    }
    Graphics::SkipDrawCalls(false);
    EXPECT_FALSE(texture->Changed());
}
