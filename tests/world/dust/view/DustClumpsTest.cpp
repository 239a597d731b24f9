#include "world/dust/view/DustClumps.h"

#include "TestMoon.h"
#include "engine/graphics/Camera.h"
#include "world/dust/view/VaelDustFragments.h"
#include "world/dust/view/WorldDustView.h"
#include "world/ground/WorldChunk.h"

#include <gtest/gtest.h>

namespace {

/// Lets a stroke at the north pole throw up clumps of dust; returns how many flew.
int Thrown(int cells, uint8_t before, uint8_t after, float cameraAway = 2) {
    TestMoon moon;
    SceneObject& eye = SceneObject::Create("eye");
    eye.SetPosition({0, 2000 + double(cameraAway), 0});
    eye.Add<Camera>().main = true;
    TestMoon::Frames(60); // until earlier clumps have landed

    DustClumps& clumps = moon->dustView.clumps;
    int emitted = clumps.Fragments() ? clumps.Fragments()->EmittedCount() : 0;
    std::vector<uint8_t> visible(size_t(cells), before), remaining(size_t(cells), after);
    clumps.Begin({0, 2000, 0}, Forward, 0.2f);
    clumps.Record(moon->ground.ChunkAt(Up)->id, {12000, 4000, cells}, visible.data(), remaining.data());
    clumps.Throw();
    eye.DestroyNow();
    return (clumps.Fragments() ? clumps.Fragments()->EmittedCount() : 0) - emitted;
}

} // namespace

TEST(DustClumps, FlyFromSomeOfTheCleanedCells) {
    struct Case {
        int cells, before, after, clumps;
        float cameraAway = 2;
    };
    for (const Case& c : {Case{10, 200, 50, 4},
                          {500, 255, 0, 64},
                          {3, 160, 96, 1},
                          {3, 159, 0, 0},
                          {3, 255, 97, 0},
                          {10, 200, 50, 0, 41}})
        EXPECT_EQ(Thrown(c.cells, uint8_t(c.before), uint8_t(c.after), c.cameraAway), c.clumps)
            << c.cells << " cells from " << c.before << " to " << c.after;
}
