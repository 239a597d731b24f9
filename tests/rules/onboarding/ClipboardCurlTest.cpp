#include "rules/onboarding/ClipboardCurl.h"

#include <gtest/gtest.h>

using namespace clipboard;

namespace {

std::vector<Vec3> Posed(int sheet, float turned) {
    std::vector<Vec3> positions = ClipboardCurl::FlatSheet().positions;
    ClipboardCurl(sheet).Pose(turned, positions);
    return positions;
}

} // namespace

TEST(ClipboardCurl, ATurnedSheetLiesFlatUnderTheBoard) {
    std::vector<Vec3> flat = Posed(0, 0), turned = Posed(0, 1);
    for (size_t i = 0; i < flat.size(); i++) {
        EXPECT_EQ(flat[i], ClipboardCurl::FlatSheet().positions[i]);
        if (flat[i].z >= TurnLine) EXPECT_EQ(turned[i], flat[i]) << "what the clip holds stays";
        // The sheet's lower part now lies under the board, and its foot points to the board's foot again.
        if (flat[i].z < 0) EXPECT_NEAR(turned[i].y, -0.0063f, 0.001f);
    }
    EXPECT_LT(turned.back().z, 0);
}

// However far a sheet has turned, it must not cut through the board or the clip.
TEST(ClipboardCurl, SheetsPassNeitherEachOtherNorTheClip) {
    for (float turned = 0; turned <= 1; turned += 0.02f) {
        std::vector<Vec3> upper = Posed(0, turned);
        for (Vec3 at : upper) {
            bool inBoard = at.y < -0.0001f && at.y > -0.004f && at.z > -0.165f && at.z < 0.178f;
            bool inClip = at.y > 0.0002f && at.y < 0.008f && at.z > 0.15f && at.z < 0.176f;
            EXPECT_FALSE(inBoard || inClip) << turned << ": " << at.y << ", " << at.z;
        }
    }
    // A turned sheet lies below those that were turned before it.
    auto height = [](int sheet) { return Posed(sheet, 1).back().y - float(sheet) * SheetThickness; };
    for (int sheet = 1; sheet < 5; sheet++) EXPECT_LT(height(sheet), height(sheet - 1));
}
