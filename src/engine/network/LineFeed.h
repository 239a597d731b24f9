#pragma once
#include "engine/network/LinePace.h"
#include "engine/network/PeerNetwork.h"

#include <array>
#include <deque>
#include <enet/enet.h>
#include <optional>
#include <span>
#include <vector>

namespace engine {

/// Sends and receives messages over one connection of the packet library (ENet), and exists as long as the
/// connection does. It cuts long messages into pieces, so that they delay neither a frame nor more urgent
/// messages, and passes them to the library at the pace that the connection can carry.
class LineFeed {
public:
    /// Prepares an ENet host for such connections, and for messages of at most `longestMessage` bytes.
    static void SetUp(ENetHost& host, size_t longestMessage);
    /// Whether the library may read this datagram. It sets memory aside for packets that arrive before
    /// earlier ones, and for all pieces that a packet claims to have. A malicious peer could fill the memory
    /// that way. Adds to `searched` how many waiting packets the library will look at for this datagram.
    static bool Harmless(const ENetHost& host, std::span<const uint8_t> datagram, bool fromService,
                         size_t& searched);
    /// `heard` is the previous connection's `Heard()`, or 0. The first unreliable message's `sent` is never
    /// earlier than that, so time doesn't run backwards after a reconnection.
    LineFeed(ENetPeer& line, double now, double heard);

    /// Queues a reliable message, which `Feed` will send. Messages of one channel arrive in order.
    void Send(int channel, std::span<const uint8_t> message, double now);
    /// Passes a message straight to the library. It isn't repeated if it gets lost.
    bool SendUnreliable(int channel, std::span<const uint8_t> message, double now);
    /// Passes waiting messages on to the library, as far as the connection can carry them. `busyLines` is the
    /// number of connections that have messages waiting.
    void Feed(double now, int busyLines);
    /// Limits the pauses before lost packets are repeated: the library would double each pause, up to 20
    /// seconds on a bad connection. Call it in each step, also while the connection is being made.
    static void KeepLively(ENetPeer& line);

    struct Message {
        std::vector<uint8_t> bytes;
        /// When an unreliable message was sent, in seconds. The connection's first one normally counts as
        /// sent on arrival, and the sender's clock gives the time between messages.
        double sent = 0;
    };
    /// Takes a packet that has arrived, and returns the message that it completes, if any. Throws InvalidData
    /// if the packet is malformed or begins a message of more than `longest` bytes.
    std::optional<Message> Hear(int channel, std::span<const uint8_t> packet, bool reliable, size_t longest,
                                double now);

    /// `sent` of the unreliable message that arrived last.
    double Heard() const { return stampTime; }
    size_t Waiting() const { return waitingBytes; } ///< bytes that haven't been passed to the library yet
    size_t UnderWay() const; ///< bytes that the library has, but the peer hasn't confirmed
    /// Whether the connection should be closed because messages have waited for too long.
    bool Stuck(double now) const;

private:
    struct Piece {
        std::vector<uint8_t> bytes;
        double since;
    };
    struct Assembly {
        std::vector<uint8_t> bytes;
        size_t total = 0;
    };
    void KeepPace(double now, int busyLines);

    ENetPeer& line;
    std::array<std::deque<Piece>, PeerNetwork::Channels> waiting;
    size_t waitingBytes = 0;
    LinePace pace;
    double tookSome; ///< when a piece last went to the library, or the queue began to fill
    std::array<Assembly, PeerNetwork::Channels> assemblies;
    // The last unreliable message: the sender's time in milliseconds, and its `Message::sent`.
    std::optional<uint32_t> lastStamp;
    double stampTime;
};

} // namespace engine
