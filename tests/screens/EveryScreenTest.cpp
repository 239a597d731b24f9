// Everything that a player can open in the game, in all languages, on the smallest and on common windows.
#include "Readable.h"
#include "TestGame.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/economy/VaelSupplyWall.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/vehicles/TestVehicle.h"
#include "rules/building/BuildCards.h"
#include "rules/building/StructureKinds.h"
#include "screens/building/BuildMenu.h"
#include "screens/economy/VaelSupplyWallScreen.h"
#include "screens/economy/VaelUpgradeTreeUI.h"
#include "screens/menus/VaelPauseMenu.h"
#include "services/text/VaelLoc.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"

namespace {

class EveryScreen : public testing::TestWithParam<IVec2> {
protected:
    EveryScreen() {
        game.World().money.SetTeamDollars(Decimal("-999999.99"));
        game.World().upgrades.SetTreeLevels("local",
                                            {{"gear.belt", 4}, {"gear.jetpack", 3}, {"gear.boots", 1}});
        std::string refusal;
        int slot = 0;
        for (const char* tool : {"extra_wide_broom", "building_tool"}) {
            game.World().inventories.GiveTool("local", tool);
            EXPECT_TRUE(game.World().inventories.TryAssignTool("local", tool, slot++, refusal)) << refusal;
        }
        Window::SetSize(GetParam());
    }
    ~EveryScreen() override {
        VaelLoc::Choose(VaelLoc::English);
        Window::SetSize({1920, 1080});
    }

    void Check(const SceneObject& object, std::string_view page, size_t least) {
        std::string where = Format("{}, {} wide, {}: ", VaelLoc::Code(), GetParam().x, page);
        std::vector<Text*> texts = readable::TextsOf(object);
        EXPECT_GE(texts.size(), least) << where;
        readable::Expect(texts, where);
    }
    template <class F> void InEveryLanguage(F&& check) {
        for (const VaelLoc::Language& language : VaelLoc::Languages) {
            VaelLoc::Choose(language.code);
            game.Frames(3);
            check();
        }
    }
    void Open(Screen& screen) { screen.Open(), game.Frames(12); }
    void Close(Screen& screen) { screen.Close(), game.Frames(12); }

    TestGame game{true};
    SceneObject& me = game.Player().Object();
};

TEST_P(EveryScreen, CanBeReadOnFoot) {
    ASSERT_TRUE(game.Player().SetGravityBoots(true));
    game.World().inventories.Add("local", 1000);
    InEveryLanguage([&] { game.Seconds(0.5), Check(me, "display", 12); });
}

TEST_P(EveryScreen, CanBeReadWhileBuilding) {
    me.Get<VaelToolbelt>()->SelectSlot(1);
    auto& tool = *me.Get<VaelDepotBuilder>();
    InEveryLanguage([&] {
        ASSERT_TRUE(tool.Place(structure::PressureChamber));
        game.Seconds(0.5), Check(me, "placing", 8);
        ASSERT_TRUE(tool.LayBelts());
        game.Seconds(0.3), Check(me, "belts", 8);
        ASSERT_TRUE(tool.TakeDown());
        game.Seconds(0.3), Check(me, "removing", 6);
        tool.Close();
    });
}

TEST_P(EveryScreen, CanBeReadAtTheWheel) {
    TestVehicle vehicle(game, VaelPrototypeCatalog::RideOnSweeper);
    vehicle->factors.cruise = true, vehicle->factors.suction = 2;
    game.Seconds(1);
    game.Player().Teleport(vehicle.Position() + DVec3(game.Player().Up()));
    ASSERT_TRUE(vehicle->Enter(game.Player()));
    game.Press(Key::L);
    InEveryLanguage([&] { game.Seconds(0.5), Check(me, "dashboard", 12); });
}

TEST_P(EveryScreen, CanBeReadInMenus) {
    me.Get<VaelToolbelt>()->SelectSlot(1);
    me.GetOrAdd<VaelSupplyWallScreen>().wall = FindFirst<VaelSupplyWall>();
    InEveryLanguage([&] {
        auto check = [&](Screen& screen, std::string_view page) {
            ASSERT_TRUE(screen.IsOpen()) << page;
            Check(*screen.Object().FindDeep(std::string(screen.Type().name)), page, 6);
        };
        auto& build = *me.Get<BuildMenu>();
        Open(build);
        for (size_t i = 1; i < BuildCard::Categories.size(); i++)
            build.Show(int(i)), game.Frames(3), check(build, BuildCard::Categories[i]);
        Close(build);
        for (Screen* screen : std::initializer_list<Screen*>{&me.GetOrAdd<VaelPauseMenu>(),
                                                             &me.GetOrAdd<VaelSupplyWallScreen>(),
                                                             &me.GetOrAdd<VaelUpgradeTreeUI>()}) {
            Open(*screen);
            check(*screen, screen->Type().name);
            Close(*screen);
        }
    });
}

INSTANTIATE_TEST_SUITE_P(On, EveryScreen,
                         testing::Values(IVec2(800, 600), IVec2(1920, 1080), IVec2(2560, 1080)));

} // namespace
