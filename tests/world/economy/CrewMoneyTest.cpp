#include "TestCrew.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

// Three players earn and spend the same money at once, while messages are lost, late or repeated. In the end,
// the balance must be right to the cent, and the same on all computers.
TEST(CrewMoney, IsRightToTheCentWhateverHappensToMessages) {
    std::mt19937 random(7);
    for (int game = 0; game < 1000; game++) {
        TestCrew crew;
        TestCrew::Member* members[] = {&crew.host, &crew.guest, &crew.other};
        const Decimal start = int(random() % 120);
        for (auto* member : members) (*member)->money.SetTeamDollars(start);
        crew.host->storages.mayDrive = [](PlayerId, StorageId) { return true; };
        Decimal earned;
        crew.host->money.Changed.Add([&](PlayerId, const Decimal& by) {
            if (by > 0) earned += by;
        });

        auto& tools = GameCatalog()->tools;
        for (int step = 0; step < 30; step++) {
            TestCrew::Member& who = *members[random() % 3];
            const VaelToolOffer& offer = tools[random() % tools.size()];
            switch (random() % 6) {
            case 0:
                who->money.PayTrick(who.id, Decimal(int(1 + random() % 2500)) / 100);
                if (random() % 8 == 0) (void)who->money.PayAdvert(who.id);
                break;
            case 1:
            case 2:
                (void)who->purchases.TryPurchaseTool(who.id, offer.tool->toolId);
                break;
            case 3: // a message is lost
                if (!crew.waiting.empty())
                    crew.waiting.erase(crew.waiting.begin() + long(random() % crew.waiting.size()));
                break;
            case 4: // a message is sent twice
                if (!crew.waiting.empty())
                    crew.waiting.push_back(crew.waiting[random() % crew.waiting.size()]);
                break;
            default:
                crew.DeliverOne(random);
            }
        }
        crew.DeliverMixed(random);
        // Whether the host has yet to count one of the guest's actions. If adverts are reported faster than
        // anybody can watch them, the host counts some of them later.
        auto waits = [&](TestCrew::Member& guest) {
            return crew.host->crew.CountedOf(guest.machine) < guest->crew.LastAction();
        };
        while (waits(crew.guest) || waits(crew.other)) crew.Play(1);
        crew.Play(21); // in this time, the host sends the balance and all purchases again

        Decimal spent;
        for (auto* member : members) {
            for (const VaelToolOffer& offer : tools) {
                bool owned = crew.host->inventories.OwnsTool(member->id, offer.tool->toolId);
                if (owned) spent += offer.purchaseDollars;
                for (auto* other : members)
                    ASSERT_EQ((*other)->inventories.OwnsTool(member->id, offer.tool->toolId), owned) << game;
            }
        }
        ASSERT_EQ(crew.host->money.Balance(), start + earned - spent) << game;
        ASSERT_GE(crew.host->money.Balance(), 0) << game;
        for (auto* member : members)
            ASSERT_EQ((*member)->money.Balance(), crew.host->money.Balance()) << game;
    }
}
