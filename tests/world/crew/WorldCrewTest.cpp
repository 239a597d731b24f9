#include "world/crew/WorldCrew.h"
#include "TestCrew.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

namespace {

struct Wave {
    static constexpr CrewKind Kind{CrewMessage(200), Way::Crew};
    int32_t times = 0;
    template <class V> void Visit(V& v) {
        v(times);
        v.Check(times >= 0, "Wave");
    }
};
struct Order {
    static constexpr CrewKind Kind{CrewMessage(201), Way::Action};
    int32_t coffees = 0;
    template <class V> void Visit(V& v) { v(coffees); }
};
struct Menu {
    static constexpr CrewKind Kind{CrewMessage(202), Way::FromHost};
    int32_t dishes = 0;
    template <class V> void Visit(V& v) { v(dishes); }
};

/// A message that a player may send 60 times per minute.
struct Sneeze {
    static constexpr CrewKind Kind{.number = CrewMessage(205), .way = Way::Crew, .aMinute = 60};
    template <class V> void Visit(V&) {}
};
struct Meal {
    static constexpr CrewKind Kind{.number = CrewMessage(206), .way = Way::Action, .aMinute = 60};
    template <class V> void Visit(V&) {}
};

/// The answer to an order.
struct Bill {
    static constexpr CrewKind Kind{CrewMessage(207), Way::Answer};
    int32_t coffees = 0;
    template <class V> void Visit(V& v) { v(coffees); }
};

/// Where a puck is now: only the newest message counts.
struct Puck {
    static constexpr CrewKind Kind{CrewMessage(204), Way::FromHost, true};
    int32_t place = 0;
    template <class V> void Visit(V& v) { v(place); }
};

/// A move on one of several chess boards.
struct ChessMove {
    static constexpr CrewKind Kind{CrewMessage(203), Way::Crew};
    std::string board;
    int32_t moves = 0; ///< the moves so far; a message with fewer is out of date
    template <class V> void Visit(V& v) { v(board, moves); }
};

/// A chess board in the scene that is the same for all players, even for those who join later.
class Chess : public Component {
    COMPONENT(Chess);

public:
    void Listen(VaelWorld& of, std::string name) {
        world = &of;
        board = std::move(name);
        world->crew.On<ChessMove>().Add(this, &Chess::Hear);
        world->crew.Arrived.Add(this, &Chess::Greet);
    }
    void Play(VaelWorld& world) { world.crew.Send(ChessMove{board, ++moves}); }
    int moves = 0;

private:
    void Hear(const ChessMove& told, const CrewSender&) {
        if (told.board == board) moves = std::max(moves, told.moves);
    }
    void Greet(Machine newcomer) { world->crew.SendTo(newcomer, ChessMove{board, moves}); }

    VaelWorld* world = nullptr;
    std::string board;
};

struct Kitchen : TestCrew {
    Kitchen() {
        for (Member* member : {&host, &guest, &other}) {
            WorldCrew& crew = (*member)->crew;
            auto note = [member, this](const char* what) {
                return [=, this](auto& from, auto&) {
                    heard += Format("{} hears {} of {}\n", member->id.Text(), what, from.player.Text());
                };
            };
            crew.Hears<Wave>(note("a wave"));
            crew.Hears<Order>(note("an order"));
            crew.Hears<Menu>(note("the menu"));
        }
    }
    std::string Heard() {
        Deliver();
        return std::exchange(heard, {});
    }
    std::string heard;
};

} // namespace

TEST(WorldCrew, MessagesGoTheirWayOnly) {
    Kitchen crew;
    crew.guest->crew.Tell(crew.guest.id, Wave{1});
    EXPECT_EQ(crew.Heard(), "local hears a wave of crew-102\ncrew-103 hears a wave of crew-102\n");
    crew.guest->crew.Tell(crew.other.id, Wave{1}); // that player isn't at the guest's computer
    crew.guest->crew.Send(Menu{});                 // only the host may send it
    crew.host->crew.Send(Order{});
    EXPECT_EQ(crew.Heard(), "");
    crew.host->crew.Send(Menu{});
    EXPECT_EQ(crew.Heard(), "crew-102 hears the menu of local\ncrew-103 hears the menu of local\n");
}

TEST(WorldCrew, AnActionIsDoneOnce) {
    Kitchen crew;
    crew.guest->crew.Send(Order{1});
    crew.guest->crew.Send(Order{2});
    ASSERT_EQ(crew.waiting.size(), 2u);
    crew.waiting.push_back(crew.waiting[0]);
    EXPECT_EQ(crew.Heard(), "local hears an order of crew-102\nlocal hears an order of crew-102\n");
    EXPECT_EQ(crew.host->crew.CountedOf(crew.guest.machine), crew.guest->crew.LastAction());
}

TEST(WorldCrew, AnActionThatOvertakesALostOneWaitsForIt) {
    Kitchen crew;
    crew.guest->crew.Send(Order{1});
    crew.waiting.clear(); // lost with a connection that was restored before the world noticed
    crew.guest->crew.Send(Order{2});
    EXPECT_EQ(crew.Heard(), "");
    crew.Play(4);
    EXPECT_EQ(crew.Heard(), "local hears an order of crew-102\nlocal hears an order of crew-102\n");
}

TEST(WorldCrew, OfWhatMayBeLostOnlyTheNewestCounts) {
    TestCrew crew;
    std::vector<int> heard;
    crew.guest->crew.On<Puck>().Add(
        [&](const Puck& puck, const CrewSender&) { heard.push_back(puck.place); });
    for (int place : {1, 2, 3}) crew.host->crew.SendTo(crew.guest.machine, Puck{place});
    std::swap(crew.waiting[0], crew.waiting[1]);
    crew.waiting.push_back(crew.waiting[2]);
    crew.Deliver();
    EXPECT_EQ(heard, (std::vector{2, 3}));
}

// Messages that may be lost carry a time in milliseconds. As it has 32 bits, it starts again at 0 after about
// 50 days.
TEST(WorldCrew, WhatMayBeLostIsHeardAlsoAfterFiftyDays) {
    TestCrew crew;
    int heard = 0;
    crew.guest->crew.On<Puck>().Add([&](const Puck&, const CrewSender&) { heard++; });
    for (double later : {2'000'000.0, 2'294'967.2955 - Time::Unscaled(), 0.1}) {
        Time::BeginFrame(later);
        crew.host->crew.Send(Puck());
        crew.Deliver();
    }
    EXPECT_EQ(heard, 3);
}

// If a player sends too many messages of a kind, actions are done later, and all others are ignored. But a
// minute's worth may arrive at once, as after a broken connection.
TEST(WorldCrew, NobodySaysAThingTooOften) {
    TestCrew crew;
    crew.Play(1);
    int sneezes = 0, meals = 0;
    crew.host->crew.Hears<Sneeze>([&](auto&, auto&) { sneezes++; });
    crew.host->crew.Hears<Meal>([&](auto&, auto&) { meals++; });
    crew.other->crew.Hears<Sneeze>([](auto&, auto&) {});
    for (int i = 0; i < 60; i++) crew.guest->crew.Send(Sneeze());
    crew.Deliver();
    EXPECT_EQ(sneezes, 60);
    for (int i = 0; i < 60; i++) crew.guest->crew.Send(Sneeze());
    for (int i = 0; i < 80; i++) crew.guest->crew.Send(Meal());
    crew.Deliver();
    EXPECT_EQ(sneezes, 60);
    EXPECT_EQ(meals, 60);
    crew.Play(10);
    EXPECT_GE(meals, 65);
    crew.Play(15);
    EXPECT_EQ(meals, 80);
}

// If an answer were lost, the guest's world would keep what the host has refused.
TEST(WorldCrew, AnAnswerIsHeardOnceAlsoWhenTheLineBreaks) {
    TestCrew crew;
    std::vector<int> heard;
    crew.host->crew.Hears<Order>(
        [&](auto& from, auto& order) { crew.host->crew.SendTo(from.machine, Bill{order.coffees}); });
    crew.host->crew.Arrived.Add([&](Machine machine) { crew.host->crew.SendTo(machine, Menu()); });
    crew.guest->crew.Hears<Menu>([](auto&, auto&) {});
    crew.guest->crew.Hears<Bill>([&](auto&, auto& bill) { heard.push_back(bill.coffees); });
    auto order = [&](int coffees) {
        crew.guest->crew.Send(Order{coffees});
        crew.DeliverFrom(crew.guest);
    };
    auto breaks = [&] {
        crew.Break(crew.guest, crew.host);
        crew.Connect(crew.guest, crew.host);
    };
    order(1);
    order(2);
    breaks();
    breaks();
    crew.Deliver();
    EXPECT_EQ(heard, (std::vector{1, 2}));
    breaks();
    order(3);
    crew.Deliver();
    EXPECT_EQ(heard, (std::vector{1, 2, 3}));
    EXPECT_TRUE(crew.guest->crew.Counted(crew.guest->crew.LastAction()));

    order(4);
    crew.host->crew.Welcome(crew.guest.machine); // as if the guest's game had been restarted
    breaks();
    crew.Deliver();
    EXPECT_EQ(heard.size(), 3u);
}

// Messages that may be lost can overtake a refusal. If they marked the action as counted, the guest's world
// would no longer know how to undo it.
TEST(WorldCrew, WhatOvertakesARefusalDoesntCountTheDeed) {
    Kitchen crew;
    crew.guest->crew.On<Puck>();
    crew.guest->crew.Send(Order{1});
    uint32_t order = crew.guest->crew.LastAction();
    crew.DeliverFrom(crew.guest);
    crew.host->crew.SendTo(crew.guest.machine, Puck{1});
    crew.Deliver();
    EXPECT_FALSE(crew.guest->crew.Counted(order));
    crew.host->crew.Send(Menu{});
    crew.Deliver();
    EXPECT_TRUE(crew.guest->crew.Counted(order));
}

TEST(WorldCrew, WhatBreaksItsRulesIsDropped) {
    Kitchen crew;
    crew.guest->crew.Send(Wave{7});
    crew.waiting[0].bytes.back() = 0x80; // a negative number
    crew.waiting[1].bytes.pop_back();
    EXPECT_EQ(crew.Heard(), "");
    // A guest sends a message that only the host may send.
    crew.waiting.push_back({crew.guest.machine, crew.other.machine, {202, 40, 0, 0, 0, 0, 1, 0, 0, 0}});
    EXPECT_EQ(crew.Heard(), "");
}

TEST(WorldCrew, RepeatsWhatDiffersAndSignsOfLife) {
    Kitchen crew;
    int dishes = 3, sent = 0;
    crew.host->crew.Repeats<Menu>(0.2, 2, [&] { return Menu{dishes}; });
    auto play = [&](double seconds) {
        sent = 0;
        crew.Play(seconds);
        std::string heard = crew.Heard();
        for (size_t at = 0; (at = heard.find("102 hears the menu", at)) != heard.npos; at++) sent++;
        return sent;
    };
    EXPECT_EQ(play(1), 1);
    dishes = 4;
    EXPECT_EQ(play(1), 1);
    EXPECT_EQ(play(4), 2);
}

// A list that guests don't predict needn't be sent again after each of their actions.
TEST(WorldCrew, RepeatsAfterActionsOnlyWhatIsForeseen) {
    for (Again again : {Again::AfterActions, Again::WhenChanged}) {
        Kitchen crew;
        crew.host->crew.Repeats<Menu>(
            0.2, 60, [] { return Menu{3}; }, again);
        crew.Play(1);
        crew.Heard();
        crew.guest->crew.Send(Order{1});
        crew.Play(1);
        EXPECT_EQ(crew.Heard().find("102 hears the menu") != std::string::npos, again == Again::AfterActions);
    }
}

TEST(WorldCrew, ThingsOfTheSceneFollowUntilTheyEnd) {
    TestCrew crew;
    auto place = [&](TestCrew::Member& member, const char* name) -> Chess& {
        Chess& chess = SceneObject::Create("board").Add<Chess>();
        chess.Listen(*member, name);
        return chess;
    };
    Chess &own = place(crew.host, "north"), &his = place(crew.guest, "north"),
          &another = place(crew.guest, "south");
    crew.Break(crew.guest, crew.host);
    own.Play(*crew.host);
    crew.Connect(crew.guest, crew.host);
    crew.Deliver();
    EXPECT_EQ(his.moves, 1);
    EXPECT_EQ(another.moves, 0);
    his.Object().DestroyNow();
    own.Play(*crew.host);
    crew.Deliver();
}
