#include "play/crew/PoseTrack.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/network/BadLine.h"
#include "engine/network/PeerNetwork.h"

#include <gtest/gtest.h>
#include <map>
#include <random>

// A crewmate walks in circles; their poses arrive late, some never, and their clock differs from ours.
TEST(PoseTrack, WalksSmoothlyOverABadLine) {
    constexpr double Ahead = 1234.5, Radius = 6, Speed = 4;
    auto truth = [](double time) {
        double turn = time * Speed / Radius;
        return PoseTrack::Pose{{Radius * std::cos(turn), 2000, Radius * std::sin(turn)},
                               {1, 0, 0, 0},
                               Vec3(float(-Speed * std::sin(turn)), 0, float(Speed * std::cos(turn)))};
    };
    std::mt19937 random(3);
    std::uniform_real_distribution<double> dice;
    std::multimap<double, double> onTheWay; // poses on their way: when they arrive, when they were sent
    PoseTrack track;
    DVec3 before;
    double nextPose = 0, farthest = 0, jolts = 0;
    int frames = 0;
    for (double now = 0; now < 60; now += 1 / 60.0) {
        if (now >= nextPose) {
            nextPose += 1 / 15.0;
            if (dice(random) > 0.05) onTheWay.emplace(now + 0.06 + 0.03 * dice(random), now);
        }
        while (!onTheWay.empty() && onTheWay.begin()->first <= now) {
            track.Add(onTheWay.begin()->second + Ahead, now, truth(onTheWay.begin()->second));
            onTheWay.erase(onTheWay.begin());
        }
        if (track.Empty()) continue;
        DVec3 shown = track.At(now).position;
        if (now > 5) {
            frames++;
            farthest = std::max(farthest, Distance(shown, truth(now - 0.225).position));
            jolts += std::abs(Distance(shown, before) * 60 - Speed) > 0.5;
        }
        before = shown;
    }
    EXPECT_LT(farthest, 0.25);
    EXPECT_LT(jolts / frames, 0.02);
}

TEST(PoseTrack, JumpsAreShownAtOnceAndGuessesEnd) {
    PoseTrack track;
    track.Add(10, 0, {{0, 0, 0}, {1, 0, 0, 0}, {1, 0, 0}});
    EXPECT_NEAR(track.At(5).position.x, 0.25, 1e-6); // after 0.25 s without a new pose, the crewmate stops
    track.Add(11, 1, {{500, 0, 0}, {1, 0, 0, 0}, {0, 0, 0}});
    track.Add(10.5, 1, {{1, 0, 0}, {1, 0, 0, 0}, {0, 0, 0}}); // sent before the jump, but arrives after it
    EXPECT_NEAR(track.At(1).position.x, 500, 1e-6);
}

TEST(PoseTrack, KeepsUpWithACrewmateAfterThisMachineHasSlept) {
    PoseTrack track;
    double clock = 0, theirs = 0;
    // The crewmate walks 1 metre per second.
    auto play = [&](double seconds) {
        for (double end = clock + seconds; clock < end; clock += 1 / 15.0, theirs += 1 / 15.0)
            track.Add(theirs, clock, {{theirs, 0, 0}, {1, 0, 0, 0}, {1, 0, 0}});
    };
    play(10);
    theirs += 12;
    play(1);
    EXPECT_NEAR(track.At(clock).position.x, theirs, 0.5);
}

TEST(PoseTrack, WalksOnOverALineThatIsMadeAgain) {
    BadLine line;
    BadLine::Port ownPort(line, {1, 1}), theirPort(line, {2, 1});
    KeyPair ownKey = KeyPair::Make(), theirKey = KeyPair::Make();
    PeerNetwork own(ownKey, ownPort), theirs(theirKey, theirPort);
    own.Add(theirKey.open, std::span(&theirPort.own, 1));
    theirs.Add(ownKey.open, std::span(&ownPort.own, 1));
    PoseTrack track;
    auto play = [&](double seconds) {
        for (double end = line.now + seconds; line.now < end; line.now += 1 / 15.0) {
            own.Step(line.now);
            theirs.Step(line.now);
            Writer walked;
            walked.Double(line.now); // the crewmate's x: they walk 1 metre per second
            theirs.Send(own.OwnId(), 0, walked.Data(), false);
            PeerNetwork::Message pose;
            while (own.Receive(0, pose))
                track.Add(pose.sent, line.now,
                          {{Reader(pose.bytes).Double(), 0, 0}, {1, 0, 0, 0}, {1, 0, 0}});
        }
    };
    play(120);
    line.cut = {{ownPort.own, theirPort.own}, {theirPort.own, ownPort.own}};
    play(40);
    ASSERT_FALSE(own.Connected(theirs.OwnId()));
    line.cut.clear();
    play(5);
    EXPECT_NEAR(track.At(line.now).position.x, line.now, 1);
}
