#include "engine/graphics/Camera.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/graphics/TextureArray.h"
#include "engine/maths/Rotation.h"
#include "engine/platform/Window.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {
template <class T> struct Placed {
    T& part = SceneObject::Create("test").Add<T>();
    ~Placed() { part.Object().DestroyNow(); }
    T* operator->() { return &part; }
};
} // namespace

TEST(Camera, FindsPointsOnThePictureAndBack) {
    Window::SetSize({1600, 800});
    Placed<Camera> camera;
    camera->Object().SetPose({0, 2000, 0}, Euler({0, 90, 0})); // looks to the right, +x
    camera->fieldOfView = 90;

    Vec3 seen = camera->WorldToView({10, 2005, -10});
    EXPECT_NEAR(seen.x, 0.75f, 1e-5f); // -z is on the camera's right
    EXPECT_NEAR(seen.y, 0.75f, 1e-5f);
    EXPECT_NEAR(seen.z, 10, 1e-5f);
    EXPECT_LT(camera->WorldToView({-10, 2000, 0}).z, 0);
    EXPECT_EQ(camera->WorldToScreen({10, 2000, 0}), Vec3(800, 400, 10));
    EXPECT_LT(Distance(camera->ViewToWorld(seen), {10, 2005, -10}), 1e-4);

    for (bool flat : {false, true}) {
        if (flat) camera->orthographicHeight = 20;
        DVec3 point(12, 2003, -4);
        Vec3 at = camera->WorldToView(point);
        Camera::Ray ray = camera->RayThrough(Vec2(at));
        DVec3 aside = point - ray.origin;
        EXPECT_LT(Length(aside - DVec3(ray.direction) * Dot(aside, DVec3(ray.direction))), 1e-3);
        EXPECT_TRUE(camera->Sees(Bounds::Around(Vec3(point), Vec3(1))));
        EXPECT_FALSE(camera->Sees(Bounds::Around(Vec3(-12, 2003, -4), Vec3(1))));
        EXPECT_FALSE(camera->Sees(Bounds::Around(Vec3(12, 2030, -4), Vec3(1))));
    }
}

TEST(ParticleEmitter, ParticlesFallSlowDownAndEnd) {
    Placed<ParticleEmitter> dust;
    dust->most = 2;
    dust->force = {0, -2, 0};
    EXPECT_TRUE(dust->Emit({.position = {0, 10, 0}, .velocity = {1, 0, 0}, .lifetime = 1}));
    EXPECT_TRUE(dust->Emit({.lifetime = 0.35f}));
    EXPECT_FALSE(dust->Emit({}));
    for (int i = 0; i < 5; i++) ParticleEmitter::StepAll(0.1f);
    ASSERT_EQ(dust->Count(), 1u);
    EXPECT_NEAR(dust->Particles()[0].position.x, 0.5, 1e-4);
    EXPECT_NEAR(dust->Particles()[0].velocity.y, -1, 1e-4);
    dust->Object().SetPosition({100, 0, 0}); // particles that are already flying stay behind
    EXPECT_NEAR(dust->WorldBounds().Centre().x, 0.5f, 1e-4f);
    for (int i = 0; i < 6; i++) ParticleEmitter::StepAll(0.1f);
    EXPECT_EQ(dust->Count(), 0u);
}

TEST(LifeCurve, RunsThroughItsKeys) {
    LifeCurve straight{{{0, 0.6f}, {0.5f, 1}, {1, 0}}}, eased{{{0, 0}, {1, 1}}, true};
    EXPECT_FLOAT_EQ(straight.At(0), 0.6f);
    EXPECT_FLOAT_EQ(straight.At(0.25f), 0.8f);
    EXPECT_FLOAT_EQ(straight.At(0.75f), 0.5f);
    EXPECT_FLOAT_EQ(straight.At(2), 0);
    EXPECT_LT(eased.At(0.1f), 0.05f);
    EXPECT_FLOAT_EQ(eased.At(0.5f), 0.5f);
}

TEST(Texture, TakesRectanglesAndRefusesOthers) {
    TextureArray pages("pages", {.width = 4, .height = 4, .layers = 2, .format = TextureFormat::R8});
    uint8_t texels[] = {1, 2, 3, 4};
    pages.SetTexels(2, 1, 2, 2, std::span<const uint8_t>(texels), 1);
    EXPECT_EQ(int(pages.Texels(1)[4 + 2]), 1);
    EXPECT_EQ(int(pages.Texels(1)[8 + 3]), 4);
    EXPECT_EQ(int(pages.Texels(0)[4 + 2]), 0);
    EXPECT_THROW(pages.SetTexels(3, 1, 2, 2, std::span<const uint8_t>(texels), 1), std::out_of_range);
    EXPECT_THROW(pages.SetTexels(0, 0, 2, 2, std::span<const uint8_t>(texels), 2), std::out_of_range);

    EXPECT_TRUE(pages.Grow(5));
    EXPECT_EQ(int(pages.Texels(1)[8 + 3]), 4);
    EXPECT_FALSE(pages.Grow(TextureArray::MostLayers + 1));
}
