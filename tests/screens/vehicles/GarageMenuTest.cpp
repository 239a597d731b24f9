#include "Readable.h"
#include "TestGame.h"
#include "rules/building/StructureKinds.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "screens/vehicles/VaelGarageMenu.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"
#include "world/vehicles/WorldVehicles.h"

#include <gtest/gtest.h>

namespace {

/// Builds a garage for a rich player, and opens its menu.
VaelGarageMenu& OpenGarage(TestGame& game) {
    VaelWorld& world = game.World();
    world.money.SetTeamDollars(10'000);
    MoonPlace there = game.Player().Where().MovedTo(game.Player().Where().Offset({0, 0, 90}));
    StructurePlan plan{.kind = structure::Garage,
                       .position = there.up * world.ground.MeshGround(there.up),
                       .rotation = there.Rotation(),
                       .hint = {}};
    auto& menu = game.Player().Object().GetOrAdd<VaelGarageMenu>();
    Answer built = world.structures.Build("local", plan, plan.position, &menu.garage);
    EXPECT_TRUE(built) << built.Text();
    menu.Open();
    return menu;
}

} // namespace

// A crewmate may buy a vehicle while the player looks at the list.
TEST(GarageMenu, ListsVehiclesThatComeLater) {
    TestGame game(true);
    VaelWorld& world = game.World();
    VaelGarageMenu& menu = OpenGarage(game);
    menu.ShowPage(VaelGarageMenu::Page::Fleet);
    std::vector<std::string> rows;
    for (int vehicle : {VaelPrototypeCatalog::PushSweeper, VaelPrototypeCatalog::RideOnSweeper}) {
        Answer bought = world.vehicles.TryBuyVehicle("local", menu.garage, vehicle);
        ASSERT_TRUE(bought) << bought.Text();
        game.Seconds(0.5);
        rows.emplace_back(VaelPrototypeCatalog::Vehicle(vehicle)->name);
        for (const std::string& name : rows) {
            auto texts = readable::TextsOf(*menu.Object().FindDeep("Fleet"));
            EXPECT_EQ(std::ranges::count(texts, name, &Text::GetText), 1) << name << " of " << rows.size();
        }
    }
    menu.Close();
}

TEST(GarageMenu, StoresByItsKeyAsAudiblyAsByItsButton) {
    TestGame game(true);
    VaelWorld& world = game.World();
    VaelGarageMenu& menu = OpenGarage(game);
    int vehicle = VaelPrototypeCatalog::PushSweeper;
    ASSERT_TRUE(world.vehicles.TryBuyVehicle("local", menu.garage, vehicle));
    StorageId id = StorageId::Vehicle(menu.garage, vehicle, "local");
    world.vehicles.holders.BringOut(id, Vec3(game.Position()), game.Player().Where().Rotation());
    game.Seconds(0.5);
    std::vector<VaelSound> heard;
    auto token = UiKit::Sounds().Add([&](VaelSound sound, float) { heard.push_back(sound); });
    game.Press(Key::X);
    UiKit::Sounds().Remove(token);
    EXPECT_FALSE(world.vehicles.Find(id)->inWorld);
    EXPECT_EQ(heard, std::vector{VaelSound::UiClick});
    menu.Close();
}
