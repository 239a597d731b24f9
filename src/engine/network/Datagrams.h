#pragma once
#include <compare>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// An IPv4 address and a port.
struct NetAddress {
    uint32_t ip = 0; ///< 127.0.0.1 is 0x7F000001
    uint16_t port = 0;

    explicit operator bool() const { return ip != 0 && port != 0; }
    auto operator<=>(const NetAddress&) const = default;
    std::string Text() const;
    /// Reads an address such as "192.168.1.7:4780". `port` is used if the text has none. Call it on a worker:
    /// looking up a host name may take seconds.
    static std::optional<NetAddress> Find(std::string_view text, uint16_t port);
    /// This computer's own addresses, with port 0; 127.0.0.1 comes last.
    static std::vector<NetAddress> Own();
    /// The addresses that reach this computer and, by broadcast, all others on its local networks; with port
    /// 0. They include each network's own broadcast address, because the system sends 255.255.255.255 only
    /// along its default route, which may be a VPN or missing.
    static std::vector<NetAddress> Everybody();
    /// The computers on the local networks that the system's ARP table lists, with port 0. Those marked as
    /// unreachable are left out: datagrams to them would wait in the system and delay all others.
    static std::vector<NetAddress> Neighbours();
    template <class V> void Visit(V& v) { v(ip, port); }
};

/// Sends and receives datagrams, which may get lost, come twice or in another order.
class Datagrams {
public:
    virtual ~Datagrams() = default;
    virtual void Send(NetAddress to, std::span<const uint8_t> bytes) = 0;
    /// Reads the next datagram and returns its length; none if there isn't one. Cuts off what doesn't fit
    /// into `into`.
    virtual std::optional<size_t> Receive(NetAddress& from, std::span<uint8_t> into) = 0;
};

/// Sends and receives datagrams through the operating system. No call blocks.
class UdpSocket final : public Datagrams {
public:
    /// Opens a port, or any free one for 0. Throws if the port can't be opened.
    explicit UdpSocket(uint16_t port = 0);
    ~UdpSocket() override;
    UdpSocket(const UdpSocket&) = delete;
    UdpSocket& operator=(const UdpSocket&) = delete;

    uint16_t Port() const { return port; }
    void Send(NetAddress to, std::span<const uint8_t> bytes) override;
    std::optional<size_t> Receive(NetAddress& from, std::span<uint8_t> into) override;

private:
    int file;
    uint16_t port = 0;
};

} // namespace engine
