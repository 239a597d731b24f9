#include "TestGame.h"
#include "play/player/prompts/Prompts.h"
#include "play/vehicles/VaelRunOver.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// The gallery in which vehicles go round and decks move, played from the keys alone.
class InAndOnThings : public testing::Test {
protected:
    InAndOnThings() {
        game.Restart(false, "Gallery/Player");
        game.Seconds(1);
    }
    ~InAndOnThings() override { Scenes::UnloadAll(); }

    VaelWalker& Player() { return game.Player(); }
    std::string Cards() {
        std::string all;
        for (auto& card : Player().Object().Get<Prompts>()->Cards()) all += card.title + ";";
        return all;
    }
    /// Up to the van, until it can be used.
    void WalkToVan() {
        game.Hold(Key::W);
        EXPECT_TRUE(game.Until([&] { return Cards().find("Fall over") != std::string::npos; }, 5)) << Cards();
        game.LetGo(Key::W), game.Seconds(0.5);
    }

    TestGame game;
};

TEST_F(InAndOnThings, DrivesAndRidesAlong) {
    WalkToVan();
    EXPECT_EQ(Cards(), "Drive crew transport;Take a seat;Fall over;");
    game.Equip("toothbrush"); // whose dust he could pack, had he his hands free
    game.World().inventories.Add(PlayerId::Host(), 100);
    for (Key key : {Key::F, Key::E}) {
        game.Press(key);
        ASSERT_TRUE(Player().Mounted());
        EXPECT_EQ(Player().Passenger(), key == Key::E);
        DVec3 start = game.Position();
        game.Seconds(2);
        EXPECT_GT(Distance(game.Position(), start), 3);
        EXPECT_EQ(Cards(), "Get out;");
        game.Press(Key::F);
        EXPECT_FALSE(Player().Mounted());
        game.Land();
        if (key == Key::E) break;
        SceneObject& van = FindFirst<Ride>()->Object(); // it has gone on
        MoonPlace behind(van.ExactPosition(), van.ForwardAxis());
        Player().Place(behind.Offset({0, 2, -6}), behind.ahead, 0);
        game.Land(), WalkToVan();
    }
}

TEST_F(InAndOnThings, FallsAndGetsUp) {
    WalkToVan();
    game.Press(Key::Q);
    EXPECT_TRUE(Player().Knocked());
    EXPECT_TRUE(game.Until([&] { return !Player().Knocked(); }, 15));
    game.Land();
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.1f);
}

} // namespace
