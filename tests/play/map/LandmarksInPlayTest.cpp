#include "TestGame.h"
#include "engine/graphics/MeshRenderer.h"
#include "play/map/landmarks/VaelLandmarkField.h"
#include "play/map/landmarks/VaelLandmarkFlag.h"
#include "play/map/landmarks/VaelLunarSite.h"
#include "play/player/prompts/Prompts.h"
#include "rules/map/LandmarkGround.h"
#include "world/economy/WorldMoney.h"
#include "world/map/WorldLandmarks.h"

#include <gtest/gtest.h>

namespace {

struct Visit : TestGame {
    Visit(std::string_view id, float metres) : TestGame(true), landmark(VaelLandmarks::Find(id)->index) {
        Vec3 place = World().landmarks.Place(landmark);
        way = landmark_ground::Heading(Normalize(place), 200);
        Vec3 up = Normalize(place + way * metres);
        Player().Place(DVec3(up) * double(World().ground.MeshGround(up) + 1), -way, 0);
        Land();
        Await([&] { return View() != nullptr; });
        Frames(5);
    }
    IVaelLandmarkView* View() { return World().Object().Get<VaelLandmarkField>()->ViewOf(landmark); }
    std::string Card() {
        const auto& cards = Player().Object().Get<Prompts>()->Cards();
        return cards.empty() ? "" : cards.front().title;
    }
    bool Raised() { return World().landmarks.IsRaised(landmark); }

    int landmark;
    Vec3 way;
};

} // namespace

TEST(LandmarksInPlay, AFlagIsUntangledByHoldingTheKeyUntilThePlayerLooksAway) {
    Visit game("flag/ke", 3);
    auto& flag = dynamic_cast<VaelLandmarkFlag&>(*game.View());
    EXPECT_EQ(game.Card(), "Hold to untangle the flag");
    game.Hold(Key::E, 2);
    EXPECT_LT(flag.Tangle(), 0.7f);
    game.Player().Place(game.Position(), game.way, 0); // the player turns round
    game.Seconds(2);
    EXPECT_EQ(flag.Tangle(), 1);

    game.Player().Place(game.Position(), -game.way, 0);
    game.Frames(5);
    game.Hold(Key::E, 2);
    game.Seconds(1); // letting go for a moment does no harm
    EXPECT_FALSE(game.Raised());
    game.Hold(Key::E, 1.2);
    EXPECT_TRUE(game.Raised());
    EXPECT_EQ(game.World().money.Balance(), 100);
    game.Seconds(1);
    EXPECT_EQ(flag.Tangle(), 0);
    EXPECT_EQ(game.Card(), "Kenya");
}

TEST(LandmarksInPlay, ASurveyedSiteKeepsItsStake) {
    Visit game("site/apollo-11", 6);
    auto& site = dynamic_cast<VaelLunarSite&>(*game.View());
    EXPECT_EQ(game.Card(), "Hold to survey the site");
    game.Hold(Key::E, 2);
    EXPECT_GT(site.StakeRisen(), 0.4f);
    EXPECT_LT(site.StakeRisen(), 0.86f);
    game.Hold(Key::E, 1.2);
    game.Seconds(1);
    EXPECT_EQ(site.StakeRisen(), 1);
    EXPECT_EQ(game.Card(), "Apollo 11  ·  1969");
    EXPECT_EQ(game.World().money.Balance(), 250);
}
