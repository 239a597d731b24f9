#include "engine/network/LineFeed.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <utility>

namespace engine {
namespace {

using View = std::span<const uint8_t>;

constexpr size_t PieceBytes = 1160; // most bytes of a message in one packet, which must fit into a datagram
// The longest packet that is accepted, in bytes. A service from an older build may send longer pieces than
// `PieceBytes`.
constexpr size_t LongestPiece = 16 << 10;
// The first byte of a reliable packet says what follows: a whole message, its first piece or a later one.
enum Kind : uint8_t { Whole, First, More };

constexpr double TooLate = 30; // seconds that a message may wait before the connection counts as stuck
// The channel for long transfers. A message may wait longer there, as long as other pieces are being sent.
constexpr int Transfer = 2;

// Milliseconds that the answer to a packet may lie unread, until the next frame.
constexpr uint32_t FrameWait = 20;
// Lost packets are repeated after longer and longer pauses. Even on the fastest connection, these may grow to
// this many milliseconds. Otherwise, repeated packets would flood a connection whose peer is gone.
constexpr uint32_t ShortestRetry = 250;
// The longest pause between repeated packets, in milliseconds. After a computer was suspended, the measured
// round trip would make the pause far too long for a while.
constexpr uint32_t LongestRetry = 4000;

// The numbers from here to `ThrottleDown` are settings of the library. They were tested with sixteen players
// on a bad connection.

// In bytes: the largest datagram, and the most reliable data in flight
constexpr uint32_t Mtu = 1200, WindowBytes = 512 << 10;
// Milliseconds without an answer that end a connection, however many tries there were.
constexpr uint32_t Timeout = 30'000;
constexpr uint32_t ThrottleInterval = 20'000; // milliseconds over which the shortest round trip is measured
// How quickly the library sends more of the unreliable messages when round trips get shorter, and fewer when
// they get longer. As `ThrottleDown` is 0, it never drops any.
constexpr uint32_t ThrottleUp = 2, ThrottleDown = 0;
// How many packets of a channel may be sent after one that the peer hasn't confirmed.
constexpr size_t MostAhead = 800;
// Bytes that each packet which waits for an earlier one takes in memory besides its content.
constexpr size_t WaitingCost = 160;

bool Give(ENetPeer& line, int channel, View bytes, uint32_t flags) {
    ENetPacket* packet = enet_packet_create(bytes.data(), bytes.size(), flags);
    if (packet && enet_peer_send(&line, uint8_t(channel), packet) == 0) return true;
    if (packet) enet_packet_destroy(packet);
    return false;
}

// Since version 1.3.18 (Debian 13), the library has a separate list for the reliable packets that it sends
// next.
const ENetList& Outgoing(const ENetPeer& line) {
#if ENET_VERSION >= ENET_VERSION_CREATE(1, 3, 18)
    return line.outgoingSendReliableCommands;
#else
    return line.outgoingCommands;
#endif
}

/// How many packets of a channel may wait for earlier ones. Even an empty one takes memory.
size_t MostWaiting(const ENetPeer& line) { return line.host->maximumWaitingData / WaitingCost; }

/// Whether a reliable packet may wait for those before it. Adds to `searched` how many waiting packets the
/// library looks at to find its place: all that come after it.
bool MayWait(const ENetPeer& line, size_t channel, uint16_t number, size_t& searched) {
    if (channel >= line.channelCount) return true; // the library refuses it
    ENetChannel& to = line.channels[channel];
    uint16_t ahead = ENET_NET_TO_HOST_16(number) - to.incomingReliableSequenceNumber;
    if (ahead > UINT16_MAX / 2) return true; // a number in the upper half stands for an old packet
    if (!enet_list_empty(&to.incomingReliableCommands)) {
        auto* last = static_cast<const ENetIncomingCommand*>(enet_list_back(&to.incomingReliableCommands));
        uint16_t lastAhead = last->reliableSequenceNumber - to.incomingReliableSequenceNumber;
        searched += size_t(std::max(lastAhead - ahead, 0));
    }
    return ahead <= MostWaiting(line);
}

// Calls `f` for each reliable packet that was sent, but hasn't been confirmed.
template <class F> void EachSent(const ENetPeer& line, F f) {
    for (auto* list : {&line.sentReliableCommands, &Outgoing(line)}) {
        for (auto* i = enet_list_begin(list); i != enet_list_end(list); i = enet_list_next(i)) {
            auto& command = *reinterpret_cast<const ENetOutgoingCommand*>(i);
            if (command.sendAttempts > 0) f(command);
        }
    }
}

// How many packets of a channel follow the oldest one that was sent, but hasn't been confirmed.
size_t Ahead(const ENetPeer& line, int channel) {
    if (size_t(channel) >= line.channelCount) return 0; // the peer has opened fewer channels, or is gone
    uint16_t last = line.channels[channel].outgoingReliableSequenceNumber, most = 0;
    EachSent(line, [&](const ENetOutgoingCommand& command) {
        if (command.command.header.channelID == channel)
            most = std::max(most, uint16_t(last - command.reliableSequenceNumber));
    });
    return most;
}

} // namespace

void LineFeed::SetUp(ENetHost& host, size_t longestMessage) {
    host.mtu = Mtu;
    // The library has already made an `ENetPeer` for each possible connection, with its default `mtu`.
    for (ENetPeer& line : std::span(host.peers, host.peerCount)) line.mtu = Mtu;
    host.maximumPacketSize = LongestPiece;
    // Packets that arrive after a lost one wait in this memory. If it were full, the library would reject the
    // lost packet as well.
    host.maximumWaitingData = std::min(PeerNetwork::Channels * MostAhead * Mtu, 2 * longestMessage);
}

bool LineFeed::Harmless(const ENetHost& host, View datagram, bool fromService, size_t& searched) {
    ENetProtocolHeader head{};
    constexpr size_t ShortHead = offsetof(ENetProtocolHeader, sentTime);
    if (datagram.size() < ShortHead) return false;
    std::memcpy(&head, datagram.data(), ShortHead);
    unsigned to = ENET_NET_TO_HOST_16(head.peerID), line = to & ENET_PROTOCOL_MAXIMUM_PEER_ID;
    if (line >= host.peerCount) return true; // it begins a connection, or the library refuses it
    for (size_t at = to & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof head : ShortHead;
         at < datagram.size();) {
        ENetProtocol command{};
        uint8_t kind = datagram[at] & ENET_PROTOCOL_COMMAND_MASK;
        size_t size = kind < ENET_PROTOCOL_COMMAND_COUNT ? enet_protocol_command_size(kind) : 0;
        if (size == 0 || size > datagram.size() - at) return true; // the library reads no further either
        std::memcpy(&command, &datagram[at], size);
        at += size;
        if (kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE) {
            if (!MayWait(host.peers[line], command.header.channelID, command.header.reliableSequenceNumber,
                         searched))
                return false;
            at += ENET_NET_TO_HOST_16(command.sendReliable.dataLength);
        } else if (kind == ENET_PROTOCOL_COMMAND_SEND_FRAGMENT) {
            // Only a service from an older build sends these. A modified game could give other packets the
            // numbers of the pieces. They would wait for ever, and each further packet would take longer.
            auto& piece = command.sendFragment;
            if (!fromService ||
                !MayWait(host.peers[line], command.header.channelID, piece.startSequenceNumber, searched) ||
                ENET_NET_TO_HOST_32(piece.fragmentCount) > ENET_NET_TO_HOST_32(piece.totalLength))
                return false;
            at += ENET_NET_TO_HOST_16(piece.dataLength);
        } else if (kind == ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED) {
            at += ENET_NET_TO_HOST_16(command.sendUnsequenced.dataLength);
        } else if (kind == ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE ||
                   kind == ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT) {
            return false; // `LineFeed` never sends these, and any number of them could wait for a packet
        }
    }
    return true;
}

// The throttle is set only now because, while connecting, both sides check that their settings match.
LineFeed::LineFeed(ENetPeer& line, double now, double heard) : line(line), tookSome(now), stampTime(heard) {
    enet_peer_throttle_configure(&line, ThrottleInterval, ThrottleUp, ThrottleDown);
}

// Sending

bool LineFeed::SendUnreliable(int channel, View message, double now) {
    Writer stamped;
    stamped.UInt32(uint32_t(uint64_t(now * 1000)));
    stamped.Bytes(message);
    return Give(line, channel, stamped.Data(), ENET_PACKET_FLAG_UNSEQUENCED);
}

void LineFeed::Send(int channel, View message, double now) {
    if (waitingBytes == 0) tookSome = now;
    bool whole = message.size() < PieceBytes;
    for (size_t at = 0; at < message.size() || at == 0;) {
        Writer piece;
        piece.Byte(whole ? Whole : at == 0 ? First : More);
        if (!whole && at == 0) piece.UInt32(uint32_t(message.size()));
        View part = message.subspan(at, std::min(PieceBytes, message.size() - at));
        piece.Bytes(part);
        waitingBytes += piece.Size();
        waiting[size_t(channel)].push_back({piece.Take(), now});
        at += std::max<size_t>(part.size(), 1);
    }
}

void LineFeed::KeepPace(double now, int busyLines) {
    if (!pace.Look(line.roundTripTime, now)) return;
    LinePace::Way way{.trip = line.roundTripTime,
                      .least = std::min(line.lowestRoundTripTime, line.lastRoundTripTime),
                      .busyLines = busyLines};
    EachSent(line, [&](const ENetOutgoingCommand& command) {
        way.sent++;
        way.again += command.sendAttempts > 1;
    });
    if (auto longer = pace.Adapt(way, now)) line.lowestRoundTripTime = line.lastRoundTripTime = *longer;
}

void LineFeed::Feed(double now, int busyLines) {
    size_t underWay = UnderWay(), limit = pace.Limit();
    for (int channel = 0; channel < PeerNetwork::Channels; channel++) {
        auto& pieces = waiting[size_t(channel)];
        size_t ahead = pieces.empty() || underWay >= limit ? 0 : Ahead(line, channel);
        while (!pieces.empty() && underWay < limit && ahead++ < MostAhead) {
            View piece = pieces.front().bytes;
            if (!Give(line, channel, piece, ENET_PACKET_FLAG_RELIABLE)) return;
            underWay += piece.size();
            waitingBytes -= piece.size();
            tookSome = now;
            pieces.pop_front();
        }
    }
    if (waitingBytes > 0) KeepPace(now, busyLines);
}

size_t LineFeed::UnderWay() const {
    size_t bytes = line.reliableDataInTransit;
    auto& list = Outgoing(line);
    for (auto* i = enet_list_begin(&list); i != enet_list_end(&list); i = enet_list_next(i))
        bytes += reinterpret_cast<ENetOutgoingCommand*>(i)->fragmentLength;
    return bytes;
}

bool LineFeed::Stuck(double now) const {
    for (const auto& pieces : waiting) {
        if (&pieces != &waiting[Transfer] && !pieces.empty() && now - pieces.front().since > TooLate)
            return true;
    }
    return waitingBytes > 0 && now - tookSome > TooLate;
}

void LineFeed::KeepLively(ENetPeer& line) {
    line.windowSize = WindowBytes; // the library changes it again and again
    enet_peer_timeout(&line, 0, Timeout, Timeout);
    uint32_t usual = std::clamp((line.roundTripTime + 4 * line.roundTripTimeVariance) * 3 / 2, ShortestRetry,
                                LongestRetry);
    // The longer a peer has been silent, the less often packets are repeated. Only the last packet keeps its
    // pace: it finds out when the connection works again, even if only for a moment.
    uint32_t silent = line.earliestTimeout != 0 ? enet_time_get() - line.earliestTimeout : 0;
    uint32_t seldom = std::clamp(silent / 4, usual, LongestRetry);
    // With a steady round trip, the library would repeat packets just before their answers are read.
    uint32_t soonest = line.roundTripTime * 5 / 4 + std::max(4 * line.roundTripTimeVariance, FrameWait);
    soonest = std::min(soonest, usual);
    bool first = true;
    for (auto* i = enet_list_begin(&line.sentReliableCommands);
         i != enet_list_end(&line.sentReliableCommands); i = enet_list_next(i)) {
        auto* command = reinterpret_cast<ENetOutgoingCommand*>(i);
        bool last = enet_list_next(i) == enet_list_end(&line.sentReliableCommands);
        command->roundTripTimeout = std::clamp(command->roundTripTimeout, soonest, last ? usual : seldom);
        uint32_t timeout = command->sentTime + command->roundTripTimeout;
        if (first || int32_t(timeout - line.nextTimeout) < 0) line.nextTimeout = timeout;
        first = false;
    }
}

// Receiving

std::optional<LineFeed::Message> LineFeed::Hear(int channel, View packet, bool reliable, size_t longest,
                                                double now) {
    Reader reader(packet);
    auto rest = [&] { return reader.Bytes(size_t(reader.Left())); };
    if (!reliable) {
        uint32_t stamp = reader.UInt32();
        stampTime = lastStamp ? stampTime + int32_t(stamp - *lastStamp) / 1000.0 : std::max(now, stampTime);
        lastStamp = stamp;
        return Message{rest(), stampTime};
    }
    Assembly& assembly = assemblies.at(size_t(channel));
    uint8_t kind = reader.Byte();
    if (kind == Whole) return Message{rest()};
    if (kind == First)
        assembly = {{}, reader.UInt32()};
    else if (kind != More || assembly.total == 0)
        throw InvalidData("Piece of a message");
    size_t before = assembly.bytes.size();
    if (assembly.total > longest || reader.Left() > assembly.total - before)
        throw InvalidData("Message length");
    assembly.bytes.resize(before + size_t(reader.Left()));
    reader.Bytes(std::span(assembly.bytes).subspan(before));
    if (assembly.bytes.size() < assembly.total) return std::nullopt;
    Message whole{std::move(assembly.bytes)};
    assembly = {};
    return whole;
}

} // namespace engine
