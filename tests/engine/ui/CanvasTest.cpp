#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/text/Fonts.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Group.h"
#include "engine/ui/Stage.h"
#include "engine/ui/Text.h"
#include "engine/ui/VertexCode.h"

using namespace engine;

class CanvasTest : public Stage {
protected:
    struct Shown {
        Rect area;
        uint32_t colour;
    };
    // Runs a frame and returns its quads in the order in which they are drawn.
    std::vector<Shown> Quads() {
        Run();
        std::vector<Shown> quads;
        for (auto& draw : FrameContents::Current().canvases) {
            for (uint32_t i = 0; i < draw.mesh->vertices.size(); i += 4) {
                const CanvasVertex *low = &draw.mesh->vertices[i], *high = low + 2;
                quads.push_back({{low->position.x, low->position.y, high->position.x - low->position.x,
                                  high->position.y - low->position.y},
                                 low->colour});
            }
        }
        return quads;
    }
    static uint64_t Revision(size_t draw) {
        return FrameContents::Current().canvases.at(draw).mesh->revision;
    }
};

TEST_F(CanvasTest, DrawsParentsBelowTheirChildrenInOrder) {
    Image& first = Box(0, 0, 100, 100);
    Image& second = Box(0, 0, 200, 100);
    Box(0, 0, 50, 50, &first.Object());
    auto widths = [&] {
        std::vector<float> all;
        for (auto& quad : Quads()) all.push_back(quad.area.width);
        return all;
    };
    EXPECT_EQ(widths(), (std::vector<float>{100, 50, 200}));
    second.Object().MoveToFront();
    EXPECT_EQ(widths(), (std::vector<float>{200, 100, 50}));
    first.Object().SetParent(&second.Object(), Keep::LocalPose);
    EXPECT_EQ(widths(), (std::vector<float>{200, 100, 50}));
    second.Object().SetActive(false);
    EXPECT_TRUE(widths().empty());
    second.Object().SetActive(true);
    first.Object().Destroy();
    EXPECT_EQ(widths(), (std::vector<float>{200}));
}

TEST_F(CanvasTest, OnlyWhatChangedIsBuiltAnew) {
    Image& below = Box(0, 0, 100, 100);
    Image& inside = Box(0, 0, 100, 100);
    inside.Object().Add<Canvas>();
    Box(0, 0, 100, 100);
    SceneObject& other = SceneObject::Create("other screen");
    other.Add<Canvas>().SetOrder(5);
    Box(0, 0, 10, 10, &other);
    Run();
    // One mesh is drawn for what lies below the nested canvas, one for that canvas, one for what lies above
    // it, and one for the other screen.
    ASSERT_EQ(FrameContents::Current().canvases.size(), 4u);
    auto revisions = [&] {
        return std::vector<uint64_t>{Revision(0), Revision(1), Revision(2), Revision(3)};
    };
    auto before = revisions();
    Run();
    EXPECT_EQ(revisions(), before);

    inside.SetColour({1, 0, 0, 1});
    Run();
    auto after = revisions();
    EXPECT_NE(after[1], before[1]);
    after[1] = before[1];
    EXPECT_EQ(after, before);

    Canvas& nested = *inside.Object().Get<Canvas>();
    nested.SetShown(false);
    Run();
    EXPECT_EQ(FrameContents::Current().canvases.size(), 3u);
    nested.SetShown(true);
    nested.DrawNow(); // draws the whole screen, not only this canvas
    Run();
    ASSERT_EQ(FrameContents::Current().canvases.size(), 4u);
    before = revisions();

    below.SetColour({0, 1, 0, 1});
    inside.SetColour(inside.GetColour());
    Run();
    EXPECT_NE(Revision(0), before[0]);
    EXPECT_EQ(Revision(3), before[3]);

    inside.Object().MoveToFront();
    Run();
    // One mesh for the nested canvas, one for everything above it, and one for the other screen.
    EXPECT_EQ(FrameContents::Current().canvases.size(), 3u);
    other.DestroyNow();
}

TEST_F(CanvasTest, GroupsFadeAndTintsBrighten) {
    Image& image = Box(0, 0, 100, 100);
    image.SetColour({0.5f, 0.5f, 0.5f, 0.5f});
    auto& outer = root.Add<Group>();
    auto& inner = image.Object().Add<Group>();
    outer.SetAlpha(0.5f);
    inner.SetAlpha(0.5f);
    EXPECT_EQ(Quads().at(0).colour >> 24, 32u);
    inner.SetIgnoresParents(true);
    EXPECT_EQ(Quads().at(0).colour >> 24, 64u);
    // While its letters are rendered, a new screen has an opacity that nobody notices. It must be drawn all
    // the same.
    inner.SetAlpha(0.004f);
    image.SetAlpha(0.1f);
    EXPECT_EQ(Quads().size(), 1u);
    inner.SetAlpha(0);
    EXPECT_TRUE(Quads().empty());

    inner.SetAlpha(1);
    image.SetAlpha(1);
    image.SetTint({3, 1, 1, 1});
    Run();
    const CanvasVertex& vertex = FrameContents::Current().canvases[0].mesh->vertices[0];
    float brightness = 1 + float(vertex.code >> 16 & 255) / VertexCode::BrightnessSteps;
    EXPECT_NEAR(float(vertex.colour & 255) / 255 * brightness, 1.5f, 0.01f);
    EXPECT_NEAR(float(vertex.colour >> 8 & 255) / 255 * brightness, 0.5f, 0.01f);
}

TEST_F(CanvasTest, HairlinesNeverVanish) {
    Window::SetSize({1280, 720});
    for (int i = 0; i < 6; i++) Box(0, float(i) * 10.3f, 300, 1);
    for (auto& quad : Quads()) {
        EXPECT_NEAR(quad.area.height * 2 / 3, 1, 1e-3f);
        EXPECT_NEAR(quad.area.y * 2 / 3, std::round(quad.area.y * 2 / 3), 1e-3f);
    }
}

TEST_F(CanvasTest, ClipsNest) {
    Image& window = Box(100, 100, 200, 200);
    window.Object().Add<ElementClip>();
    Image& part = Box(150, 50, 200, 100, &window.Object());
    part.Object().Add<ElementClip>();
    Box(0, 0, 300, 300, &part.Object());
    Box(500, 0, 10, 10, &window.Object()); // outside its parent's clip
    Run();
    auto& mesh = *FrameContents::Current().canvases[0].mesh;
    ASSERT_EQ(mesh.batches.size(), 3u);
    EXPECT_FALSE(mesh.batches[0].clipped);
    EXPECT_EQ(mesh.batches[1].clip, (Rect{100, 780, 200, 200}));
    EXPECT_EQ(mesh.batches[2].clip, (Rect{250, 830, 50, 100}));
}

TEST_F(CanvasTest, SpritesAndTextsShareADraw) {
    auto font = TestFont("Outfit SDF");
    for (int i = 0; i < 20; i++) {
        std::vector<uint8_t> texels(16 * 16 * 4, uint8_t(i));
        auto texture = std::make_shared<Texture>("sprite", TextureInfo{.width = 16, .height = 16},
                                                 std::as_bytes(std::span(texels)));
        Image& image = Box(0, float(i) * 20, 100, 20);
        image.SetSprite(Sprite::Make(texture, Vec4(4)));
        image.SetMode(Image::Mode::Sliced);
        Text& text = Element::Create("text", &image.Object()).Object().Add<Text>();
        text.SetFont(font);
        text.SetText("Row");
    }
    Run();
    EXPECT_EQ(FrameContents::Current().canvases[0].mesh->batches.size(), 1u);
}

TEST_F(CanvasTest, SlicedBordersKeepTheirSizeUntilTheyMeet) {
    auto texture = std::make_shared<Texture>("plate", TextureInfo{.width = 48, .height = 48});
    Image& image = Box(0, 0, 200, 100);
    image.SetSprite(Sprite::Make(texture, {10, 8, 12, 6}));
    image.SetMode(Image::Mode::Sliced);
    auto quads = Quads();
    ASSERT_EQ(quads.size(), 9u);
    EXPECT_EQ(quads[4].area, (Rect{10, 988, 178, 86}));
    image.SetBorderScale(2);
    EXPECT_EQ(Quads()[4].area, (Rect{5, 984, 189, 93}));
    image.SetBorderScale(1);
    image.GetElement().SetSize({11, 100});
    quads = Quads();
    ASSERT_EQ(quads.size(), 6u);
    EXPECT_NEAR(quads[0].area.width, 5, 1e-4f);
}

TEST_F(CanvasTest, CanvasesOfTheWorldStandWhereTheirObjectStands) {
    SceneObject& sign = SceneObject::Create("sign");
    sign.SetPosition({0, 1990, 0});
    sign.SetLocalScale(Vec3(0.001f));
    sign.SetLayer(31);
    auto& world = sign.Add<Canvas>();
    world.SetInWorld(true);
    sign.Get<Element>()->SetSize({1000, 400});
    Box(0, 0, 100, 100, &sign);
    FrameContents::Current().Clear();
    world.DrawNow();
    ASSERT_EQ(FrameContents::Current().canvases.size(), 1u);
    CanvasDraw& draw = FrameContents::Current().canvases[0];
    EXPECT_FALSE(draw.overlay);
    EXPECT_EQ(draw.layer, 31);
    DVec3 corner(draw.toWorld * DVec4(0, 0, 0, 1));
    EXPECT_NEAR(corner.x, -0.5, 1e-6);
    EXPECT_NEAR(corner.y, 1989.8, 1e-6);
    // Drawing the canvas again in the same frame doesn't change the first picture.
    auto first = draw.mesh;
    sign.Children()[0]->Get<Image>()->SetColour({1, 0, 0, 1});
    world.DrawNow();
    EXPECT_NE(FrameContents::Current().canvases[1].mesh, first);
    EXPECT_EQ(first->vertices[0].colour, 0xffffffffu);
    sign.DestroyNow();
}
