#pragma once
#include "engine/core/Event.h"
#include "engine/core/Seal.h"
#include "engine/network/Datagrams.h"

#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace engine {

/// Encrypted connections to other computers, for messages of any length up to `LongestMessage`. A computer is
/// identified by its key: no other can read or forge its messages, or close a connection in its name, and
/// unknown ones can't connect unless `strangers` allows it. A broken connection is restored until the peer is
/// removed. Main thread only; no call blocks.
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
        bool strangers = false; ///< for a service: any computer with a key may connect
        /// Bytes that a peer may send in one message, so that it can't fill the memory.
        size_t longestMessage = LongestMessage;
        /// Whether datagrams may be passed on from one peer to another. Without this function, none are.
        std::function<bool(uint64_t from, uint64_t to)> mayRelay = nullptr;
        /// Receives datagrams of other protocols. They must begin with 'A' or a higher byte, and have at
        /// least 8 bytes.
        std::function<void(std::span<const uint8_t> datagram, NetAddress from)> others = nullptr;
    };
    /// `datagrams` must outlive this object.
    PeerNetwork(const KeyPair& own, Datagrams& datagrams) : PeerNetwork(own, datagrams, Options()) {}
    PeerNetwork(const KeyPair& own, Datagrams& datagrams, Options options);
    ~PeerNetwork();
    PeerNetwork(const PeerNetwork&) = delete;
    PeerNetwork& operator=(const PeerNetwork&) = delete;

    /// A computer's id, which is computed from its public key.
    static uint64_t IdOf(const SealKey& open);
    uint64_t OwnId() const;

    /// Connects to a peer, which may be at any of these addresses; for a known peer, adds the addresses. The
    /// peer must add this computer, too. If it accepts strangers instead, pass false for `knowsUs`.
    void Add(const SealKey& peer, std::span<const NetAddress> addresses, bool knowsUs = true);
    /// Notifies the peer, closes the connection and forgets the peer.
    void Remove(uint64_t peer);
    /// Sets the peer that passes on datagrams to those peers that can't be reached directly.
    void UseRelay(uint64_t peer);

    bool Connected(uint64_t peer) const { return LineTo(peer) != 0; }
    /// The number of the current connection to a peer, or 0 without one. Each new connection has another
    /// number: if it has changed, messages that were in flight may be lost.
    uint64_t LineTo(uint64_t peer) const;
    /// Raised with true when a connection to the peer was made, and with false when it is gone.
    Event<uint64_t, bool> Changed;
    struct Quality {
        float roundTrip = 0; ///< seconds
        /// Whether the peer receives datagrams without a relay.
        bool direct = false;
    };
    Quality QualityOf(uint64_t peer) const;
    NetAddress AddressOf(uint64_t peer) const; ///< where its datagrams come from
    /// The address where a stranger has proved that it receives datagrams, by returning a cookie.
    NetAddress ProvenAddressOf(uint64_t peer) const;
    SealKey KeyOf(uint64_t peer) const; ///< zeros for an unknown peer

    /// Reliable messages of a channel arrive once and in order. While the connection is busy they wait here,
    /// and those of lower channels go first. Unreliable messages don't wait, and may get lost. Returns false
    /// if the message can't be sent, for example without a connection.
    bool Send(uint64_t peer, int channel, std::span<const uint8_t> message, bool reliable = true);
    /// Bytes of reliable messages that the peer hasn't confirmed yet.
    size_t Waiting(uint64_t peer) const;
    size_t Waiting() const; ///< for all peers together

    struct Message {
        uint64_t from = 0;
        std::vector<uint8_t> bytes;
        /// When an unreliable message was sent, in seconds. The connection's first one normally counts as
        /// sent on arrival, and the sender's clock gives the time between messages.
        double sent = 0;
    };
    /// Takes a channel's oldest message; false if there is none. A peer that sends far more than the caller
    /// takes is disconnected.
    bool Receive(int channel, Message& message);

    /// `now` is in seconds, from any clock that runs evenly.
    void Step(double now);

private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace engine
