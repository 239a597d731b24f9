#include "play/onboarding/VaelAchievements.h"
#include "TestGame.h"
#include "engine/core/Preferences.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

using Record = AchievementRecord;

struct Career : TestGame {
    Career() : TestGame(true) { Seconds(1); }
    const Record& Now() { return Player().Object().Get<VaelAchievements>()->Record(); }
    bool Has(std::string_view id) { return Now().unlocked.contains(id); }
};

} // namespace

TEST(VaelAchievements, MoneyThatComesBackWasNeitherEarnedNorSpent) {
    Career career;
    double earned = career.Now().counters[Record::Earned], spent = career.Now().counters[Record::Spent];
    WorldMoney& money = career.World().money;
    money.Add(PlayerId::Host(), 1000);
    money.ChargeBuild(PlayerId::Host(), -300);
    money.ChargeBuild(PlayerId::Host(), 225);
    money.Add("crew-7", 5000); // a crewmate's money
    money.Add(PlayerId::Host(), 40);
    VaelAchievements::NotEarned(PlayerId::Host(), 40); // a developer's gift
    EXPECT_EQ(career.Now().counters[Record::Earned], earned + 1000);
    EXPECT_EQ(career.Now().counters[Record::Spent], spent + 300);

    career.Seconds(1); // a new achievement is saved within half a second
    std::string stored = Preferences::GetText("Halvane.Achievements.offline");
    EXPECT_TRUE(Record::Parse(stored).unlocked.contains("ACH_EARN_1000"));
}

TEST(VaelAchievements, ACapsuleThatComesBackToItsBeltHasRiddenALoop) {
    Career career;
    career.Player().Object().Get<VaelAchievements>()->Forget();
    Vec3 here(career.Position());
    CapsuleId capsule;
    career.World().inventories.Add(PlayerId::Host(), 5);
    ASSERT_TRUE(
        career.World().capsules.PackDustPortion(PlayerId::Host(), here, Normalize(here), 0.01, capsule));
    auto& moved = career.World().belts.riding.Moved();
    auto belt = [](int id) { return BeltWay(BeltId(id)); };
    BeltWay machine(StructureId(9), 0, 1);
    moved(capsule, machine, machine);
    EXPECT_FALSE(career.Has(Record::BeltRide)); // the capsule hasn't been on a belt yet
    moved(capsule, {}, belt(5));
    moved(capsule, belt(5), belt(6));
    moved(capsule, {}, belt(6)); // taken off and put on again: the ride starts over
    moved(capsule, belt(6), belt(5));
    EXPECT_TRUE(career.Has(Record::BeltRide));
    EXPECT_FALSE(career.Has(Record::BeltLoop));
    moved(capsule, machine, belt(6));
    EXPECT_TRUE(career.Has(Record::BeltLoop));
}
