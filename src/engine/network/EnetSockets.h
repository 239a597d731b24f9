#pragma once
#include <enet/enet.h>
#include <functional>
#include <span>

namespace engine {

/// The packet library calls these in place of the system's sockets: so everything it says goes through our
/// sealed lines, it never sees a real address, and tests run it on a line and a clock of their own.
struct EnetSockets {
    std::function<void(const ENetAddress& to, std::span<const uint8_t> datagram)> send;
    /// The length of the next datagram; 0 when nothing waits.
    std::function<size_t(ENetAddress& from, std::span<uint8_t> into)> receive;

    /// What a host's socket sends and hears goes through these, until `Forget`.
    static void Use(ENetSocket socket, EnetSockets sockets);
    static void Forget(ENetSocket socket);
    static void SetTime(double seconds);
};

} // namespace engine
