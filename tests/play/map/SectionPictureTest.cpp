#include "play/map/SectionPicture.h"
#include "rules/places/CubeSphere.h"
#include "rules/places/VaelSurfaceUV.h"
#include "rules/regions/VaelRegions.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using namespace section_picture;

TEST(SectionPicture, ShowsEachSectionWhereItLies) {
    VaelRegions regions(2000, 100, {}); // fewer and larger sections than in the game
    std::vector<SectionLook> looks(size_t(regions.Count()), SectionLook::Open);
    for (int i = 0; i < regions.Count(); i += 3) looks[size_t(i)] = SectionLook(i % 5);
    std::vector<Texel> picture = PaintAll(regions, looks);
    auto texel = [&](int face, Vec2 place) -> Texel {
        Vec2 at = VaelSurfaceUV::Atlas(face, place.x, place.y);
        return picture[size_t(int(at.y * Height)) * Width + size_t(at.x * Width)];
    };
    std::mt19937 random(1);
    std::uniform_real_distribution<float> anywhere(-0.02f, 1.02f); // also in the margins round each face
    for (int i = 0; i < 5000; i++) {
        int face = i % 6;
        Vec2 place(anywhere(random), anywhere(random));
        Texel there = texel(face, place),
              wanted = ColourOf(
                  looks[size_t(regions.Find(CubeDirection(face, place.x * 2 - 1, place.y * 2 - 1)))]);
        if (there.a < 36) continue; // close to the border, which may run through this texel
        EXPECT_EQ(glm::u8vec3(there), glm::u8vec3(wanted))
            << "face " << face << " at " << place.x << ", " << place.y;
    }

    // Painting only a change gives the same result as a new picture.
    int corner = regions.Find({1, 1, 1});
    looks[size_t(corner)] = SectionLook::Done;
    std::vector<Patch> patches = PaintOne(regions, looks, corner);
    EXPECT_EQ(patches.size(), 3u) << "on all three faces that meet there";
    picture = PaintAll(regions, looks);
    for (const Patch& patch : patches) {
        for (int y = 0; y < patch.height; y++) {
            for (int x = 0; x < patch.width; x++)
                ASSERT_EQ(patch.texels[size_t(y * patch.width + x)],
                          picture[size_t((patch.y + y) * Width + patch.x + x)]);
        }
    }
}

} // namespace
