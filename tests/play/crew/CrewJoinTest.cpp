#include "play/crew/CrewJoin.h"
#include "TestGame.h"
#include "TestWorld.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelNet.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/link/CrewLink.h"
#include "services/session/VaelBuildInfo.h"

#include <gtest/gtest.h>

namespace {

using Word = CrewJoin::Word;

/// A guest that joins from this computer, and a host that sends what the test wants.
struct Joining {
    KeyPair key = KeyPair::Make();
    UdpSocket socket;
    PeerNetwork host{key, socket, {.strangers = true}};
    uint64_t guest = 0;
    CrewJoin join{PeerNetwork::IdOf(key.open)};

    Joining() {
        TestGame::StartFresh();
        VaelOnline::GoOnline();
        EXPECT_TRUE(Until([] { return VaelOnline::Initialized(); }));
        guest = VaelOnline::NetId();
        VaelLobby::Join("ABC123");
        VaelOnline::Link()->Told({.what = CrewNews::What::Crew,
                                  .crew = {.code = "ABC123", .facts = {{"version", VaelBuildInfo::Label()}}},
                                  .members = {{.key = key.open}}});
        MakeLine();
    }
    ~Joining() {
        VaelOnline::ResetState();
        VaelLobby::ResetState();
    }

    void MakeLine() {
        NetAddress here{0x7f000001, socket.Port()};
        VaelOnline::Link()->Network().Add(key.open, {&here, 1}, false);
    }
    void BreakLine() { VaelOnline::Link()->Network().Remove(join.host); }

    bool Until(const std::function<bool()>& done) {
        for (Stopwatch patience; patience.Milliseconds() < 10'000;) {
            if (done()) return true;
            Frame::Run(1 / 60.0);
            host.Step(Time::Real());
            if (VaelLobby::InLobby()) join.Step(Time::Unscaled());
            PeerNetwork::Message message;
            while (VaelNet::Receive(VaelNet::Transfer, message)) join.Hear(message.bytes, Time::Unscaled());
        }
        return false;
    }
    bool Asked() {
        PeerNetwork::Message message;
        return host.Receive(VaelNet::Transfer, message) &&
               message.bytes == std::vector{uint8_t(Word::Request)};
    }
    void Say(Word word, std::span<const uint8_t> body) {
        std::vector<uint8_t> message{uint8_t(word)};
        message.insert(message.end(), body.begin(), body.end());
        EXPECT_TRUE(host.Send(guest, VaelNet::Transfer, message));
    }
    void Offer(size_t bytes) {
        Writer offer;
        offer(CrewJoin::Offer{.hasSigned = true, .idBlock = VaelCrew::IdBlockSize, .bytes = int32_t(bytes)});
        Say(Word::Offer, offer.Take());
    }
};

} // namespace

TEST(CrewJoin, ABrokenLineBringsTheWorldOnceMore) {
    Joining game;
    TestWorld world;
    auto packing = CrewWorldCopy::Pack(*world);
    packing.Wait();
    std::span<const uint8_t> packed = packing.Result();
    ASSERT_TRUE(game.Until([&] { return game.Asked(); }));
    game.Offer(packed.size());
    game.Say(Word::Piece, packed.first(packed.size() / 2));
    ASSERT_TRUE(game.Until([&] { return game.join.Progress() > 0.5f; }));

    game.BreakLine();
    game.MakeLine();
    ASSERT_TRUE(game.Until([&] { return game.Asked(); })) << "the guest waits for what is lost";
    game.Offer(packed.size());
    game.Say(Word::Piece, packed);
    EXPECT_TRUE(game.Until([&] { return game.join.Ready(); })) << game.join.Reason();
}
