#include "world/dev/WorldCheats.h"
#include "TestMoon.h"
#include "engine/core/Application.h"
#include "engine/core/Finally.h"
#include "rules/regions/VaelRegions.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"

#include <gtest/gtest.h>

TEST(WorldCheats, DoNothingUnlessTheGameWasStartedForDevelopers) {
    TestMoon::StartGame();
    Scenes::UnloadAll();
    // A moon of its own, because this test finishes nearly all sections.
    SceneObject& object = SceneObject::CreateInactive("moon");
    auto& moon = object.Add<VaelWorld>(VaelSettings{.persistCleaning = false});
    moon.ground.StartNow();
    object.SetActive(true);
    Finally end([&] { object.DestroyNow(); });

    WorldCheats cheats(moon);
    DVec3 place(0, 0, 2000), last;
    Decimal before = moon.money.Balance();
    EXPECT_FALSE(cheats.DevAddMoney("local", 100));
    EXPECT_EQ(cheats.DevCompleteRegions(place, 2) + cheats.DevFinishAllButOne(place, last), 0);
    EXPECT_FALSE(cheats.DevResetDust());
    EXPECT_EQ(moon.money.Balance(), before);

    auto& arguments = Application::Facts().arguments;
    arguments.push_back("--developer");
    Finally normal([&] { arguments.pop_back(); });
    EXPECT_TRUE(cheats.DevAddMoney("local", 100));
    EXPECT_EQ(moon.money.Balance(), before + 100);
    EXPECT_EQ(cheats.DevCompleteRegions(place, 2), 19);
    EXPECT_EQ(cheats.DevCompleteRegions(place, 2), 0);
    before = moon.money.Balance();

    WorldSections& sections = moon.sections;
    EXPECT_GT(cheats.DevFinishAllButOne(place, last), 160'000);
    EXPECT_EQ(moon.money.Balance(), before) << "nobody is paid";
    EXPECT_EQ(sections.CompletedCount() + sections.EmptyCount(), sections.Regions()->Count() - 1);
    int open = sections.Regions()->Find(Vec3(Normalize(last)));
    EXPECT_TRUE(sections.IsOpen(open));
    EXPECT_LT(Distance(last, place), 500);
    EXPECT_EQ(cheats.DevFinishAllButOne(place, last), 0);
    TestMoon::Frames(3);
    EXPECT_TRUE(sections.IsOpen(open));
}
