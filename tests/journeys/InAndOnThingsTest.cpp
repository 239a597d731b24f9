#include "TestGame.h"
#include "play/player/prompts/Prompts.h"
#include "play/vehicles/VaelRunOver.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// A test scene in which vehicles drive round and decks move.
class InAndOnThings : public testing::Test {
protected:
    InAndOnThings() {
        game.Restart(false, "Gallery/Player");
        game.Seconds(1);
        Player().Face(-Player().Heading(), 0); // turns to where the vehicles are
    }
    ~InAndOnThings() override { Scenes::UnloadAll(); }

    VaelWalker& Player() { return game.Player(); }
    std::string Cards() {
        std::string all;
        for (auto& card : Player().Object().Get<Prompts>()->Cards()) all += card.title + ";";
        return all;
    }
    /// Walks up to the van until it can be used.
    void WalkToVan() {
        game.Hold(Key::W);
        EXPECT_TRUE(game.Until([&] { return Cards().find("Fall over") != std::string::npos; }, 5)) << Cards();
        game.LetGo(Key::W);
        game.Seconds(0.5);
    }
    /// Puts the player behind the van, or in front of it if `side` is −1, where nothing else stands. Then the
    /// player walks up to it.
    void WalkToVanFrom(float side) {
        SceneObject& van = FindFirst<Ride>()->Object();
        MoonPlace place(van.ExactPosition(), van.ForwardAxis() * side);
        Player().Place(place.Offset({0, 2, -6}), place.ahead, 0);
        game.Land();
        WalkToVan();
    }

    TestGame game{true};
};

TEST_F(InAndOnThings, DrivesAndRidesAlong) {
    WalkToVan();
    EXPECT_EQ(Cards(), "Drive crew transport;Take a seat;Fall over;");
    // On foot, the player could pack this dust. The van must not offer that.
    game.Equip("toothbrush");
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
        WalkToVanFrom(1); // the van has driven on
    }
}

TEST_F(InAndOnThings, FallsAndGetsUp) {
    WalkToVanFrom(-1);
    game.Press(Key::Q);
    EXPECT_TRUE(Player().Knocked());
    DVec3 lies{0};
    EXPECT_TRUE(game.Until(
        [&] {
            if (!VaelRunOver::IsFlat(Player().Object())) return true;
            lies = game.Position();
            return false;
        },
        15));
    EXPECT_LT(Distance(game.Position(), lies), 1);
    EXPECT_TRUE(game.Until([&] { return !Player().Knocked(); }, 2));
    game.Land();
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.1f);
}

TEST_F(InAndOnThings, StepsOntoAMovingDeckThatCarriesThePlayer) {
    Ride* sideways = nullptr;
    for (Ride* ride : FindAll<Ride>()) {
        Vec3 level = ProjectOnPlane(ride->Velocity(), Player().Up());
        if (ride->Object().Name() == "Moving deck" && Length(level) > 0.3f) sideways = ride;
    }
    ASSERT_TRUE(sideways);
    SceneObject& deck = sideways->Object();
    auto place = [&] { return deck.PointToLocal(game.Position()); };
    ASSERT_TRUE(game.Until([&] { return Length(sideways->Velocity()) < 0.2f; }, 5)); // the deck turns back
    Player().Face(Vec3(deck.ExactPosition() - game.Position()), 0);
    game.Hold(Key::W);
    ASSERT_TRUE(game.Until([&] { return Length(Vec2(place().x, place().z)) < 0.8f; }, 3));
    game.LetGo(Key::W);
    game.Land();

    DVec3 start = game.Position();
    Vec3 stands = place();
    float farthest = 0;
    for (int i = 0; i < 200; i++) {
        game.Frames(1);
        farthest = std::max(farthest, float(Distance(game.Position(), start)));
        ASSERT_LT(Distance(place(), stands), 0.05f) << i;
    }
    EXPECT_GT(farthest, 2);
}

TEST_F(InAndOnThings, LiesDownAndGetsUpInTheSamePlace) {
    MoonPlace here = Player().Where();
    Player().Face(Vec3(here.Offset({7, 0, -1}) - here.position), 35);
    game.Hold(Key::W);
    ASSERT_TRUE(game.Until([&] { return Cards().find("Lie down") != std::string::npos; }, 5));
    game.LetGo(Key::W);
    game.Land();
    DVec3 stood = game.Position();
    game.Press(Key::E);
    EXPECT_TRUE(Player().Resting());
    game.Seconds(1);
    EXPECT_NE(Cards().find("Get up"), std::string::npos);
    game.Press(Key::E);
    EXPECT_FALSE(Player().Resting());
    game.Land();
    EXPECT_LT(Distance(game.Position(), stood), 0.1);
}

} // namespace
