// Draws small screens with OpenGL in memory and checks a few pixels.
#include "engine/core/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/text/Fonts.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Stage.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
class Pane final : public Graphic {
    COMPONENT(Pane, Graphic);
    void Fill(GraphicMesh& mesh) override {
        for (Vec2 corner : {Vec2(0, -50), Vec2(0, 0), Vec2(50, 0), Vec2(50, -50)})
            mesh.AddVertex(corner, {1, 1, 1, 1}, {0.25f, 1});
        mesh.AddTriangle(0, 1, 2);
        mesh.AddTriangle(0, 2, 3);
    }
};
} // namespace

class InterfacePictureTest : public Stage {
protected:
    static void SetUpTestSuite() {
        TestFont("Outfit SDF"); // also finds the `assets` folder
        ASSERT_TRUE(Window::Open({"test", 192, 108, WindowMode::Windowed, true}));
        Graphics::Start();
        SetGraphicsSettings(GraphicsSettings::Plain());
    }
    static void TearDownTestSuite() {
        Graphics::Stop();
        Window::Close();
        SetGraphicsSettings({});
    }
    InterfacePictureTest() {
        canvas.SetReference({192, 108});
        Box(0, 0, 192, 108).SetColour({0.2f, 0.2f, 0.2f, 1});
    }
    Picture Draw() {
        Run(2);
        return Graphics::Capture();
    }
    Text& Write(const char* text, float size, float x, float y) {
        Text& label = Element::Create("text", &root).Object().Add<Text>();
        label.GetElement().SetTopLeft(x, y, 150, 100);
        label.SetFont(TestFont("Outfit SDF"));
        label.SetSize(size);
        label.SetText(text);
        return label;
    }
    // `x` and `y` count from the upper left corner.
    static void ExpectColour(const Picture& picture, int x, int y, Colour expected) {
        Colour found = picture.At(x, picture.height - 1 - y);
        for (int i = 0; i < 3; i++)
            EXPECT_NEAR(found.Vector()[i], expected.Vector()[i], 0.012f) << "at " << x << ", " << y;
    }
};

TEST_F(InterfacePictureTest, ColoursArriveAsTheyWereChosen) {
    constexpr Colour Orange = Colour::Bytes(251, 177, 57);
    std::vector<uint8_t> texels;
    for (int i = 0; i < 64; i++) texels.insert(texels.end(), {251, 177, 57, 255});
    auto texture = [&](TextureFormat format) {
        return std::make_shared<Texture>("orange", TextureInfo{.width = 8, .height = 8, .format = format},
                                         std::as_bytes(std::span(texels)));
    };
    Box(0, 0, 20, 20).SetColour(Orange);
    Box(20, 0, 20, 20).SetSprite(Sprite::Make(texture(TextureFormat::RGBA8)));
    Box(40, 0, 20, 20).SetTexture(texture(TextureFormat::RGBA8));
    Box(60, 0, 20, 20).SetTexture(texture(TextureFormat::Colour));
    Box(80, 0, 20, 20).SetColour(Orange.WithAlpha(0.5f));
    Image& bright = Box(100, 0, 20, 20);
    bright.SetColour({0.4f, 0.3f, 0.2f, 1});
    bright.SetTint({2, 2, 4, 1});
    Picture picture = Draw();
    for (int x : {10, 30, 50, 70}) ExpectColour(picture, x, 10, Orange);
    ExpectColour(picture, 90, 10, Lerp(Colour{0.2f, 0.2f, 0.2f, 1}, Orange, 0.5f));
    ExpectColour(picture, 110, 10, {0.8f, 0.6f, 0.8f, 1});
}

TEST_F(InterfacePictureTest, LettersHaveTheirShapeAndShadow) {
    Write("L", 100, 20, 0).SetShadow(TextShadow{{1, 0, 0, 1}, {0, -0.8f}, 0, 0});
    Picture picture = Draw();
    ExpectColour(picture, 34, 60, {1, 1, 1, 1});          // the stem
    ExpectColour(picture, 60, 40, {0.2f, 0.2f, 0.2f, 1}); // right of it, above the foot
    ExpectColour(picture, 55, 96, {1, 1, 1, 1});          // the foot
    ExpectColour(picture, 55, 104, {1, 0, 0, 1});         // its shadow
}

TEST_F(InterfacePictureTest, FadedLettersShowTheSceneAndNotTheirShadow) {
    Text& label = Write("L", 100, 20, 0);
    label.SetAlpha(0.5f);
    label.SetShadow(TextShadow{{1, 0, 0, 1}, {0, -0.4f}, 0, 0});
    label.SetOutline(TextOutline{{1, 0, 0, 1}, 0.5f});
    ExpectColour(Draw(), 34, 60, {0.6f, 0.6f, 0.6f, 1});
}

TEST_F(InterfacePictureTest, ClipsCutAndRoundCorners) {
    Element& pill = Box(20, 20, 100, 40).GetElement();
    pill.Object().Get<Image>()->SetAlpha(0);
    pill.Object().Add<ElementClip>().SetRadius(20);
    Box(-50, -50, 300, 300, &pill.Object());
    Picture picture = Draw();
    ExpectColour(picture, 70, 22, {1, 1, 1, 1});
    ExpectColour(picture, 22, 40, {1, 1, 1, 1});
    ExpectColour(picture, 22, 22, {0.2f, 0.2f, 0.2f, 1});
    ExpectColour(picture, 70, 62, {0.2f, 0.2f, 0.2f, 1});
}

TEST_F(InterfacePictureTest, GlassIsClearUntilTheSceneIsBlurred) {
    Element& element = Element::Create("pane", &root);
    element.SetTopLeft(0, 0, 50, 50);
    element.Object().Add<Pane>().SetMaterial(std::make_shared<Material>("Vael/ScoreboardGlass"));
    ExpectColour(Draw(), 25, 25, {0.4f, 0.4f, 0.4f, 1});
}

// A sign's readers stand behind its element, whose forward axis points away from them.
TEST_F(InterfacePictureTest, SignsInTheWorldAreReadable) {
    root.SetActive(false);
    SceneObject& eye = SceneObject::Create("eye");
    eye.SetPosition({0, 0, -1});
    Camera& camera = eye.Add<Camera>();
    camera.main = true;
    camera.orthographicHeight = 1.08f;
    SceneObject& sign = SceneObject::Create("sign");
    sign.SetLocalScale(Vec3(0.01f));
    sign.Add<Canvas>().SetInWorld(true);
    sign.Get<Element>()->SetSize({192, 108});
    Box(0, 0, 40, 40, &sign).SetColour({1, 0, 0, 1});
    Box(150, 60, 40, 40, &sign).SetColour({0, 0, 1, 1});
    Picture picture = Draw();
    Colour upperLeft = picture.At(20, 88), lowerRight = picture.At(170, 28);
    EXPECT_GT(upperLeft.r, upperLeft.b + 0.3f);
    EXPECT_GT(lowerRight.b, lowerRight.r + 0.3f);
    EXPECT_EQ(EventSystem::ElementAt({20, 88}), sign.Children()[0]);
    sign.DestroyNow();
    eye.DestroyNow();
}
