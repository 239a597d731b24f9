#include "play/building/belts/BeltAim.h"
#include "engine/maths/Rotation.h"

#include <gtest/gtest.h>

namespace {

using Shape = BeltAim::Shape;
using Port = WorldBelts::Port;

/// A player who stands 3 m from the moon's top and faces it, with z ahead of them and x to their right.
struct Aiming {
    static constexpr float Radius = 2000, Deck = 0.85f;
    static Vec3 At(float x, float z, float above = 0) {
        return Normalize(Vec3(x, Radius, z)) * (Radius + above);
    }

    VaelConveyorKit kit;
    BeltAim aim{kit, [](Vec3 point, Vec3) { return std::optional(Length(point) - Radius); }};
    std::vector<Port> ports;
    std::vector<BeltAim::Lane> lanes;
    std::optional<BeltAim::Deck> deck;

    std::optional<BeltAnchor> LookAt(Vec3 point) {
        Vec3 eye = At(0, -3, 1.7f);
        return aim.Find({.eye = eye,
                         .way = Normalize(point - eye),
                         .point = point,
                         .deck = deck,
                         .ports = ports,
                         .lanes = lanes});
    }
    /// Begins a belt at the moon's top that leads straight ahead.
    void Begin() { aim.first = BeltAnchor{.position = At(0, 0, Deck), .direction = Forward, .fixed = true}; }
};

} // namespace

TEST(BeltAim, TheFarEndTakesTheShapeThatItIsNearTo) {
    struct Case {
        /// Where the player looks and where the belt ends, in metres to the right and ahead of the belt's
        /// start.
        Vec2 seen, end;
        Shape shape;
        Vec3 direction;
    } cases[] = {
        {{0.3f, 4}, {0, 4}, Shape::Straight, Forward},
        {{3, 3.2f}, {3.1f, 3.1f}, Shape::QuarterTurn, Right},
        {{-3, 3}, {-3, 3}, Shape::QuarterTurn, -Right},
        {{2, 0.2f}, {2.08f, 0}, Shape::UTurn, -Forward},
        {{4, 1}, {4, 1}, Shape::Any, Right},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(testing::Message() << test.seen.x << ", " << test.seen.y);
        Aiming player;
        player.Begin();
        auto end = player.LookAt(player.At(test.seen.x, test.seen.y));
        ASSERT_TRUE(end);
        EXPECT_EQ(player.aim.FoundShape(), test.shape);
        EXPECT_LT(Distance(end->position, player.At(test.end.x, test.end.y, player.Deck)), 0.02f);
        EXPECT_GT(Dot(end->direction, test.direction), 0.999f);
        // A belt that is laid backwards begins at this end, so things travel in the opposite direction.
        player.aim.reversed = true;
        player.aim.first->direction = -Forward;
        EXPECT_GT(Dot(player.LookAt(player.At(test.seen.x, test.seen.y))->direction, -test.direction),
                  0.999f);
    }
}

TEST(BeltAim, ATremblingHandKeepsShapeAndPort) {
    Aiming player;
    player.Begin();
    // Too far to the side for a belt to become straight, but near enough for a straight one to stay so.
    Vec3 border = player.At(0.55f, 4);
    player.LookAt(border);
    EXPECT_EQ(player.aim.FoundShape(), Shape::Any);
    player.LookAt(player.At(0, 4));
    player.LookAt(border);
    EXPECT_EQ(player.aim.FoundShape(), Shape::Straight);

    player.aim.first.reset();
    player.ports = {{.position = player.At(0, 4, 0.85f), .direction = Forward, .output = true}};
    auto finds = [&](float aside) { return player.LookAt(player.At(aside, 4))->port; };
    EXPECT_FALSE(finds(0.9f));
    EXPECT_TRUE(finds(0.3f));
    EXPECT_TRUE(finds(0.9f));
    EXPECT_FALSE(finds(1.5f));
}

TEST(BeltAim, OnlyPortsThatABeltCouldJoinAreOffered) {
    Aiming player;
    Port free{.position = player.At(0, 5), .output = true, .belt = BeltId(1)}, taken = free, input = free,
                                                                               same = free;
    taken.occupied = true;
    input.output = false;
    input.belt = BeltId(2);
    same.output = false;
    EXPECT_TRUE(player.aim.Compatible(free));
    EXPECT_FALSE(player.aim.Compatible(taken));
    EXPECT_TRUE(player.aim.Compatible(input));
    player.Begin();
    player.aim.first->belt = BeltId(1);
    EXPECT_FALSE(player.aim.Compatible(free)) << "belts don't end where others start";
    EXPECT_TRUE(player.aim.Compatible(input));
    EXPECT_FALSE(player.aim.Compatible(same)) << "a belt that feeds itself";
    player.aim.reversed = true;
    player.aim.first->belt = {};
    EXPECT_TRUE(player.aim.Compatible(free));
    EXPECT_FALSE(player.aim.Compatible(input));
}

TEST(BeltAim, BeltsLieSideBySide) {
    Aiming player;
    VaelConveyorPath other(player.At(0, 0, 0.85f), Forward, player.At(0, 8, 0.85f), Forward, Vec3(0));
    player.lanes = {{BeltId(1), &other}};
    auto start = player.LookAt(player.At(1.3f, 3));
    ASSERT_TRUE(start && start->lane);
    EXPECT_NEAR(start->position.x, 1.04f, 0.01f);
    EXPECT_GT(start->direction.z, 0.99f);
    player.aim.laneTurned = true;
    EXPECT_LT(player.LookAt(player.At(1.3f, 3))->direction.z, -0.99f);
    EXPECT_FALSE(player.LookAt(player.At(2, 3))->lane);

    // The belt's far end also finds its place beside another belt, if the two run in parallel.
    player.aim.first = BeltAnchor{.position = player.At(1.2f, 0, 0.85f), .direction = Forward, .fixed = true};
    auto end = player.LookAt(player.At(1.2f, 7.5f));
    EXPECT_TRUE(end->lane);
    EXPECT_NEAR(end->position.x, 1.04f, 0.01f);
    EXPECT_NEAR(end->position.z, 8, 0.05f) << "level with the other's end";
    player.aim.first->position = player.At(6, 3, 0.85f);
    player.aim.first->direction = -Right;
    EXPECT_FALSE(player.LookAt(player.At(1.2f, 3))->lane) << "it would meet the belt at a right angle";
}

TEST(BeltAim, HeightAndDeckAreKept) {
    Aiming player;
    player.aim.height = 2;
    EXPECT_NEAR(Length(player.LookAt(player.At(0, 4))->position), 2002, 0.01f);
    player.Begin();
    player.aim.rise = 0.5f;
    EXPECT_NEAR(Length(player.LookAt(player.At(0, 4))->position), 2001.35f, 0.01f);
    player.aim.rise = 9;
    EXPECT_NEAR(Length(player.LookAt(player.At(0, 4))->position), 2000 + player.kit.maxHeight, 0.01f);

    player.aim.rise = 0;
    player.deck = {player.At(0, 0), Quat(1, 0, 0, 0), 90};
    EXPECT_NEAR(player.LookAt(player.At(0, 2.7f))->position.z, 2.6f, 0.01f);
    player.aim.first.reset();
    auto start = player.LookAt(player.At(0.7f, 2.7f));
    EXPECT_NEAR(start->position.x, 0.52f, 0.01f);
    EXPECT_GT(start->direction.z, 0.999f) << "along the deck, though he looks a little aside";
}
