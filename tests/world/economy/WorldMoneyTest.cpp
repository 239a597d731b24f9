#include "world/economy/WorldMoney.h"
#include "TestCrew.h"
#include "TestShop.h"
#include "services/crew/VaelCrew.h"
#include "services/text/VaelLoc.h"
#include "world/crew/WorldCrew.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldStorages.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

/// Records the events of a world's money in order, except refunds.
struct Ledger {
    explicit Ledger(WorldMoney& money) {
        auto note = [this](std::string_view what, const Decimal& amount) {
            lines.push_back(std::string(what) + " " + amount.ToText());
        };
        money.Changed.Add([=](PlayerId who, const Decimal& amount) { note(who.Text(), amount); });
        money.RegionBountyPaid.Add([=](PlayerId who, const Decimal& amount) { note("bounty", amount); });
        money.SectionPaid.Add([=](int region, const Decimal& amount) { note("section", amount); });
    }
    Ledger(const Ledger&) = delete;
    std::vector<std::string> lines;
};

/// A payment for a trick without the game's own checks, as a manipulated game might send it.
struct FalseTrick {
    static constexpr CrewKind Kind{CrewMessage::TrickMoney, Way::Action};
    Decimal pay;
    template <class V> void Visit(V& v) { v(pay); }
};

using testing::ElementsAre;
using testing::IsEmpty;

} // namespace

TEST(WorldMoney, PaysASectionWithTheBountyOfItsCleanerAtOnce) {
    TestShop world;
    world->upgrades.SetTreeLevels("crew-7", {{"eco.bounty", 2}});
    Ledger ledger(world->money);
    world->money.PaySection(12, "crew-7");
    EXPECT_THAT(ledger.lines, ElementsAre("crew-7 40", "bounty 30", "section 40"));
    EXPECT_EQ(world->money.Balance(), 40);
    EXPECT_TRUE(world->progress.Dirty());

    ledger.lines.clear();
    world->money.PaySection(13, PlayerId(std::string(129, 'x')));
    world->money.PaySection(14, " ");
    EXPECT_THAT(ledger.lines, ElementsAre("team 10", "section 10", "team 10", "section 10"));
}

TEST(WorldMoney, SectionsThatPayNothingAreSilent) {
    for (float dollars : {0.0f, -5.0f, NAN, INFINITY}) {
        VaelSettings settings;
        settings.dollarsPerSection = dollars;
        TestWorld world(settings);
        Ledger ledger(world->money);
        world->money.PaySection(1, "local");
        EXPECT_THAT(ledger.lines, IsEmpty()) << dollars;
    }
}

TEST(WorldMoney, SpendsOnlyWhatTheCrewHas) {
    TestWorld world;
    world->money.Add("local", Decimal("10.00"));
    EXPECT_FALSE(world->money.TrySpend("local", Decimal("10.01")));
    EXPECT_EQ(world->money.Balance(), 10);
    EXPECT_TRUE(world->money.TrySpend("local", 10));
    EXPECT_EQ(world->money.Balance(), 0);
}

TEST(WorldMoney, GuestsForeseeWhatTheHostCounts) {
    TestCrew crew;
    crew.host->money.SetTeamDollars(100);
    crew.host->storages.mayDrive = [](PlayerId, StorageId) { return true; };
    crew.Play(0.5);
    EXPECT_EQ(crew.guest->money.Balance(), 100);

    crew.guest->money.PayTrick(crew.guest.id, 25);
    crew.guest->money.PayTrick(crew.guest.id, Decimal("25.01")); // more than a trick is worth
    crew.guest->money.PayTrick(crew.other.id, 5);                // that player is on another computer
    crew.host->money.Add(crew.host.id, -40);
    EXPECT_EQ(crew.guest->money.Balance(), 130);
    crew.Play(0.5);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) EXPECT_EQ((*member)->money.Balance(), 85);

    // When the host refuses a payment, the next balance that it sends corrects the guest's.
    crew.guest->money.Add(crew.guest.id, -30);
    crew.guest->crew.Tell(crew.guest.id, FalseTrick{-30});
    EXPECT_EQ(crew.guest->money.Balance(), 55);
    crew.Play(0.5);
    EXPECT_EQ(crew.guest->money.Balance(), 85);
}

TEST(WorldMoney, WritesAmountsCutDownToCents) {
    struct {
        const char *amount, *shown, *cents;
    } cases[] = {
        {"0.125", "$0.12", "0.13"},   {"-0.125", "$-0.13", "-0.13"}, {"12345.678", "$12345.67", "12345.68"},
        {"-0.001", "$-0.01", "0.00"}, {"1.009", "$1.00", "1.01"},    {"7", "$7.00", "7"}};
    for (auto& [amount, shown, cents] : cases) {
        EXPECT_EQ(WorldMoney::FormatMoney(Decimal(amount)), shown);
        EXPECT_EQ(WorldMoney::Cents(Decimal(amount)), Decimal(cents)) << amount;
    }
    VaelLoc::Choose("german"); // amounts are written the same in all languages
    EXPECT_EQ(WorldMoney::FormatMoney(Decimal("0.125")), "$0.12");
    VaelLoc::Choose("");
}

TEST(WorldMoney, KnowsWhatFullContainersWouldBring) {
    TestShop world;
    EXPECT_EQ(world->money.OwnedContainersWorth("local"), 1);
    world.Give("local", "household_broom");
    world.Give("local", "building_tool");
    world->upgrades.SetTreeLevels("local", {{"eco.payout", 3}});
    EXPECT_EQ(world->money.OwnedContainersWorth("local"), Decimal("8.26")); // 7 kg at $1.18 each
    world->upgrades.SetTreeLevels("local", {{"eco.payout", 3}, {"eco.exchange", 1}});
    EXPECT_EQ(world->money.OwnedContainersWorth("local"), Decimal("8.96"));
}
