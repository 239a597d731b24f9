#pragma once
#include <enet/enet.h>
#include <functional>
#include <span>

namespace engine {

/// Functions that the packet library (ENet) calls instead of the system's sockets. So all its traffic is
/// encrypted by `PeerNetwork`, it never sees a real address, and tests can give it a network and a clock of
/// their own.
struct EnetSockets {
    std::function<void(const ENetAddress& to, std::span<const uint8_t> datagram)> send;
    /// Reads the next datagram into `into` and returns its length; 0 if there is none.
    std::function<size_t(ENetAddress& from, std::span<uint8_t> into)> receive;

    /// Replaces sending and receiving for one of ENet's sockets, until `Forget`.
    static void Use(ENetSocket socket, EnetSockets sockets);
    static void Forget(ENetSocket socket);
    static void SetTime(double seconds);
};

} // namespace engine
