#include "screens/dev/VaelDevPage.h"
#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Finally.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

TEST(VaelDevPage, HelpsFromThePauseMenu) {
    TestGame game(true);
    EXPECT_FALSE(VaelSettingsScreen::DevPage());
    auto& arguments = Application::Facts().arguments;
    arguments.push_back("--developer");
    Finally end([&] {
        arguments.pop_back();
        game.Restart();
    });
    game.Restart();

    ASSERT_TRUE(game.Until([] { return FindAll<VaelPrototypeVehicle>().size() == 2; })) << "the test yard";
    VaelLooseDustSnapshot saved;
    game.World().storages.Snapshot(saved);
    for (auto* vehicle : FindAll<VaelPrototypeVehicle>()) {
        EXPECT_TRUE(game.Until([&] { return vehicle->Grounded() && vehicle->Speed() < 0.05f; }));
        for (auto& storage : saved.vehicles) EXPECT_NE(storage.id, vehicle->Storage()) << "nobody bought it";
    }

    auto& menu = *game.Player().Object().Get<VaelPauseMenu>();
    auto press = [&](std::string_view words) {
        for (Text* text : Screen::Topmost()->Object().AllInChildren<Text>(false)) {
            if (text->GetText() != words) continue;
            text->Object().InParents<Button>()->Clicked();
            return game.Frames(2);
        }
        FAIL() << words;
    };
    Decimal before = game.World().money.Balance();
    menu.Open();
    game.Frames(20);
    press("DEV TOOLS");
    game.Frames(20);
    press("+ $1,000");
    EXPECT_EQ(game.World().money.Balance(), before + 1000);
    press("Fly mode  ·  F4");
    EXPECT_TRUE(game.Player().Flying());
    press("DEMO CREW");
    press("ADD TEST PLAYER");
    EXPECT_EQ(FindAll<VaelRemotePlayer>().size(), 5u);
    press("REMOVE TEST PLAYERS");
    press("DEMO CREW");
    EXPECT_TRUE(FindAll<VaelRemotePlayer>().empty());
    press("GO TO SPAWN");
    game.Frames(30);
    EXPECT_FALSE(Screen::Topmost()) << "the player plays again";
    game.Player().SetFlying(false, false);
}
