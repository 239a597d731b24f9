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

/// Messages on one line of the packet library. Long ones are cut into pieces, so that none holds up a frame
/// or the messages behind it, and the library never gets more of them than the line carries. Lives as long as
/// the line stands.
class LineFeed {
public:
    /// Prepares a host for such lines, with messages of at most this length.
    static void SetUp(ENetHost& host, size_t longestMessage);
    /// `heard` is when the peer's last unreliable message was sent, as `Heard` said of the line before.
    LineFeed(ENetPeer& line, double now, double heard);

    void Send(int channel, std::span<const uint8_t> message, double now);
    /// The message goes at once, or is lost.
    bool SendUnreliable(int channel, std::span<const uint8_t> message, double now);
    /// Gives the library more of what waits. `busyLines` share the way.
    void Feed(double now, int busyLines);
    /// Call it in each step, also while a line is being made: the library would wait twice as long after each
    /// try, on a bad line up to twenty seconds.
    static void KeepLively(ENetPeer& line);

    struct Message {
        std::vector<uint8_t> bytes;
        double sent = 0; ///< of unreliable ones; the first one counts as sent when it came, or later
    };
    /// Takes a packet; gives the message that it completes. Throws InvalidData for what no program of ours
    /// sends, and for messages that are too long.
    std::optional<Message> Hear(int channel, std::span<const uint8_t> packet, bool reliable, size_t longest,
                                double now);

    double Heard() const { return stampTime; }
    size_t Waiting() const { return waitingBytes; } ///< bytes that the library hasn't got yet
    size_t UnderWay() const;                        ///< bytes that it has, and that haven't arrived
    /// Whether messages have waited for so long that the line is of no use.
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
    double tookSome; ///< when the library last got some
    std::array<Assembly, PeerNetwork::Channels> assemblies;
    std::optional<uint32_t> lastStamp;
    double stampTime;
};

} // namespace engine
