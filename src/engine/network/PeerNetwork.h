#pragma once
#include "engine/core/Event.h"
#include "engine/core/Seal.h"
#include "engine/network/Datagrams.h"

#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace engine {

/// Lines to other machines, over which messages of any length go. Everybody is known by their key: nobody
/// else can speak for them, listen or cut them off, and unknown machines can't even connect. A line that
/// breaks is made again as long as its peer is wanted. Main thread only; nothing here waits.
///
///     network.Add(friendsKey, addresses);
///     network.Step(now);                        // each frame
///     network.Send(id, 1, message);
///     while (network.Receive(1, message)) …
class PeerNetwork {
public:
    static constexpr int Channels = 4;
    static constexpr size_t LongestMessage = 64 << 20, LongestUnreliable = 1100; // bytes

    struct Options {
        int mostPeers = 32;
        bool strangers = false;                 ///< a service: whoever has a key may come
        size_t longestMessage = LongestMessage; ///< that anybody may say to us: they could fill the memory
        /// Whether datagrams may pass through here from one to another.
        std::function<bool(uint64_t from, uint64_t to)> mayRelay = nullptr;
        /// Hears datagrams that aren't this class's: those that begin with a letter.
        std::function<void(std::span<const uint8_t> datagram, NetAddress from)> others = nullptr;
    };
    /// The datagrams must outlive it.
    PeerNetwork(const KeyPair& own, Datagrams& datagrams) : PeerNetwork(own, datagrams, Options()) {}
    PeerNetwork(const KeyPair& own, Datagrams& datagrams, Options options);
    ~PeerNetwork();
    PeerNetwork(const PeerNetwork&) = delete;
    PeerNetwork& operator=(const PeerNetwork&) = delete;

    /// What a machine is called, from its key.
    static uint64_t IdOf(const SealKey& open);
    uint64_t OwnId() const;

    /// Asks for a line to a peer, at one of these addresses; for a known one, adds addresses. The peer must
    /// ask for one to us, too, unless it takes strangers.
    void Add(const SealKey& peer, std::span<const NetAddress> addresses, bool knowsUs = true);
    /// Ends the line, after telling the peer.
    void Remove(uint64_t peer);
    /// The peer who passes datagrams on to those who can't be reached otherwise.
    void UseRelay(uint64_t peer);

    bool Connected(uint64_t peer) const { return LineTo(peer) != 0; }
    /// Another number for each line that was made: what was on its way when the last one broke is lost. 0
    /// without one.
    uint64_t LineTo(uint64_t peer) const;
    /// A line has been made, or is gone.
    Event<uint64_t, bool> Changed;
    struct Quality {
        float roundTrip = 0; ///< seconds
        bool direct = false;
    };
    Quality QualityOf(uint64_t peer) const;
    NetAddress AddressOf(uint64_t peer) const;       ///< as seen from here
    NetAddress ProvenAddressOf(uint64_t peer) const; ///< where a stranger's last greeting really came from
    SealKey KeyOf(uint64_t peer) const;              ///< zero for nobody

    /// Reliable messages of a channel arrive once and in order, and wait here while the line is busy; those
    /// of lower channels go first. Unreliable ones go at once, or are lost. False without a line.
    bool Send(uint64_t peer, int channel, std::span<const uint8_t> message, bool reliable = true);
    /// Bytes of reliable messages that haven't arrived yet.
    size_t Waiting(uint64_t peer) const;
    size_t Waiting() const; ///< to anybody

    struct Message {
        uint64_t from = 0;
        std::vector<uint8_t> bytes;
        double sent = 0; ///< for unreliable ones: when, as their sender counts; never earlier on a new line
    };
    /// The oldest one; false when there is none. A peer that sends far more than is received here is
    /// disconnected.
    bool Receive(int channel, Message& message);

    /// `now` in seconds, of any clock that runs evenly.
    void Step(double now);

private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace engine
