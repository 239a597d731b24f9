#include "play/map/landmarks/VaelFlagCloth.h"

#include <gtest/gtest.h>

// At any width and in any motion, a free cloth reaches its whole width from the pole, and a wound-up one
// hangs close to the pole. Neither is torn.
TEST(VaelFlagCloth, HangsFreeOrWoundRoundItsPole) {
    for (float width : {0.19f, 1.27f, 4.0f}) {
        for (bool fine : {false, true}) {
            VaelFlagCloth cloth(width, fine);
            for (float phase : {0.0f, 2.0f, 5.0f}) {
                for (float tangle : {0.0f, 0.1f, 0.5f, 1.0f}) {
                    cloth.Shape(tangle,
                                {.big = phase, .small = 2 * phase, .flutter = 3 * phase, .amplitude = 1.5f});
                    const MeshData& data = cloth.GetMesh()->Data();
                    float reach = 0;
                    for (size_t i = 0; i < data.positions.size(); i++) {
                        Vec3 p = data.positions[i];
                        ASSERT_NEAR(Length(data.normals[i]), 1, 1e-3f);
                        reach = std::max(reach, Length(Vec2(p.x, p.z)));
                        ASSERT_GT(p.y, 0.5f);
                        ASSERT_LT(p.y, 2.4f);
                    }
                    if (tangle == 0) EXPECT_NEAR(reach, width + 0.04f, 0.05f);
                    if (tangle == 1) EXPECT_LT(reach, 0.65f);
                    float longest = 0; // metres; a tear would show as a long edge
                    for (size_t i = 0; i + 1 < data.indices.size(); i += 3)
                        longest = std::max(longest, Distance(data.positions[data.indices[i]],
                                                             data.positions[data.indices[i + 1]]));
                    EXPECT_LT(longest, fine ? 0.11f : 0.22f) << width << " " << tangle;
                }
            }
        }
    }
}
