#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"

/// Carries messages between the computers of a crew. Players outside the crew can't connect. Main thread
/// only.
class VaelNet {
public:
    /// Channels: mainly for poses, for most other messages during play, and for the copy of the world that
    /// guests get.
    static constexpr int Poses = 0, Words = 1, Transfer = 2;

    /// False if the message can't be sent, for example without a connection.
    static bool Send(uint64_t to, std::span<const uint8_t> message, int channel, bool reliable);
    /// Takes the oldest message of a channel; false if there is none.
    static bool Receive(int channel, PeerNetwork::Message& message);
    /// Bytes of reliable messages that a computer hasn't received yet.
    static size_t PendingReliable(uint64_t to);
    static bool Connected(uint64_t to) { return LineTo(to) != 0; }
    /// A new number for each new connection to a computer; 0 without a connection.
    static uint64_t LineTo(uint64_t to);
    /// Disconnects a computer that sends invalid data, or too much.
    static void Close(uint64_t peer);
};
