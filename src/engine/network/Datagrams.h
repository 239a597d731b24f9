#pragma once
#include <compare>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A place on the network that datagrams go to.
struct NetAddress {
    uint32_t ip = 0; ///< the first number in the highest byte
    uint16_t port = 0;

    explicit operator bool() const { return ip != 0 && port != 0; }
    auto operator<=>(const NetAddress&) const = default;
    std::string Text() const;
    /// "192.168.1.7:4780"; without a port it gets this one. Names are looked up, which may take seconds: on a
    /// worker.
    static std::optional<NetAddress> Find(std::string_view text, uint16_t port);
    /// The addresses of this machine, without a port; 127.0.0.1 comes last.
    static std::vector<NetAddress> Own();
    /// The addresses that reach this machine and all near it, without a port. What is sent to 255.255.255.255
    /// alone takes the route to the internet: into a tunnel, or nowhere if there is none.
    static std::vector<NetAddress> Everybody();
    /// The machines near this one that it knows, without a port. Those that are gone are left out: what is
    /// sent to them waits, and holds up all the rest.
    static std::vector<NetAddress> Neighbours();
    template <class V> void Visit(V& v) { v(ip, port); }
};

/// Sends and receives datagrams, which may get lost, come twice or in another order.
class Datagrams {
public:
    virtual ~Datagrams() = default;
    virtual void Send(NetAddress to, std::span<const uint8_t> bytes) = 0;
    /// The length of the next one; none when nothing waits. What is longer than `into` is cut.
    virtual std::optional<size_t> Receive(NetAddress& from, std::span<uint8_t> into) = 0;
};

/// The system's own.
class UdpSocket final : public Datagrams {
public:
    /// At a port, or at any free one. Throws when it is taken.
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
