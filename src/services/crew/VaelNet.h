#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"

/// Carries messages between the machines of a crew. Machines outside the crew can neither send nor receive.
/// Main thread only.
class VaelNet {
public:
    static constexpr int Poses = 0, Words = 1, Transfer = 2; ///< channels

    /// False when there is no connection to that machine now.
    static bool Send(uint64_t to, std::span<const uint8_t> message, int channel, bool reliable);
    /// Takes the oldest message of a channel; false when there is none.
    static bool Receive(int channel, PeerNetwork::Message& message);
    /// Bytes of reliable messages that are still on their way to a machine.
    static size_t PendingReliable(uint64_t to);
    static bool Connected(uint64_t to) { return LineTo(to) != 0; }
    static uint64_t LineTo(uint64_t to); ///< a new number for each new connection to a machine; 0 without one
    /// Disconnects a machine that sends invalid data.
    static void Close(uint64_t peer);
};
