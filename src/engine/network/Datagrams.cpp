#include "engine/network/Datagrams.h"
#include "engine/core/Log.h"

#include <arpa/inet.h>
#include <cerrno>
#include <charconv>
#include <fstream>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <system_error>
#include <unistd.h>

namespace engine {
namespace {

// The size requested for each of the socket's two buffers. A flood of junk would fill the system's default,
// and genuine datagrams would be lost.
constexpr int BufferBytes = 4 << 20;

sockaddr_in ToSystem(NetAddress address) {
    sockaddr_in result{};
    result.sin_family = AF_INET;
    result.sin_addr.s_addr = htonl(address.ip);
    result.sin_port = htons(address.port);
    return result;
}

/// Calls `take` with this computer's address in each active network, and that network's mask. Skips loopback.
template <class F> void EachNetwork(F&& take) {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return;
    auto number = [](const sockaddr* address) {
        return ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr);
    };
    for (ifaddrs* i = first; i; i = i->ifa_next) {
        if (i->ifa_addr && i->ifa_addr->sa_family == AF_INET && (i->ifa_flags & IFF_UP) &&
            !(i->ifa_flags & IFF_LOOPBACK))
            take(number(i->ifa_addr), number(i->ifa_netmask));
    }
    freeifaddrs(first);
}

} // namespace

std::string NetAddress::Text() const {
    return Format("{}.{}.{}.{}:{}", ip >> 24, ip >> 16 & 255, ip >> 8 & 255, ip & 255, port);
}

std::optional<NetAddress> NetAddress::Find(std::string_view text, uint16_t port) {
    std::string host(text.substr(0, text.rfind(':')));
    if (host.size() < text.size()) {
        std::string_view digits = text.substr(host.size() + 1);
        auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), port);
        if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
    }
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_DGRAM;
    if (host.empty() || getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return std::nullopt;
    uint32_t ip = ntohl(reinterpret_cast<sockaddr_in*>(found->ai_addr)->sin_addr.s_addr);
    freeaddrinfo(found);
    return NetAddress{ip, port};
}

std::vector<NetAddress> NetAddress::Own() {
    std::vector<NetAddress> own;
    EachNetwork([&](uint32_t ip, uint32_t) { own.push_back({ip, 0}); });
    own.push_back({INADDR_LOOPBACK, 0});
    return own;
}

std::vector<NetAddress> NetAddress::Everybody() {
    std::vector<NetAddress> all{{INADDR_LOOPBACK, 0}, {INADDR_BROADCAST, 0}};
    EachNetwork([&](uint32_t ip, uint32_t mask) { all.push_back({ip | ~mask, 0}); });
    return all;
}

std::vector<NetAddress> NetAddress::Neighbours() {
    std::vector<NetAddress> known;
    std::ifstream table("/proc/net/arp");
    std::string ip, type, state, rest;
    std::getline(table, rest); // the column headings
    while (table >> ip >> type >> state && std::getline(table, rest)) {
        if (state != "0x0") known.push_back({ntohl(inet_addr(ip.c_str())), 0});
    }
    return known;
}

UdpSocket::UdpSocket(uint16_t wanted) : file(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    sockaddr_in address = ToSystem({INADDR_ANY, wanted});
    socklen_t size = sizeof address;
    if (file < 0 || bind(file, reinterpret_cast<sockaddr*>(&address), size) != 0 ||
        getsockname(file, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
        std::error_code reason(errno, std::generic_category());
        if (file >= 0) close(file);
        throw std::system_error(reason, Format("Can't open network port {}", wanted));
    }
    port = ntohs(address.sin_port);
    int on = 1;
    for (int option : {SO_RCVBUF, SO_SNDBUF})
        setsockopt(file, SOL_SOCKET, option, &BufferBytes, sizeof BufferBytes);
    setsockopt(file, SOL_SOCKET, SO_BROADCAST, &on, sizeof on);
}

UdpSocket::~UdpSocket() { close(file); }

void UdpSocket::Send(NetAddress to, std::span<const uint8_t> bytes) {
    sockaddr_in address = ToSystem(to);
    // A datagram that the system refuses to send counts as lost.
    (void)!sendto(file, bytes.data(), bytes.size(), MSG_NOSIGNAL, reinterpret_cast<sockaddr*>(&address),
                  sizeof address);
}

std::optional<size_t> UdpSocket::Receive(NetAddress& from, std::span<uint8_t> into) {
    while (true) {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        ssize_t came =
            recvfrom(file, into.data(), into.size(), 0, reinterpret_cast<sockaddr*>(&address), &size);
        // An earlier datagram reached a closed port, or a signal interrupted the call. Either way, the next
        // datagram can still be read.
        if (came < 0 && (errno == ECONNREFUSED || errno == EINTR)) continue;
        if (came < 0) return std::nullopt;
        from = {ntohl(address.sin_addr.s_addr), ntohs(address.sin_port)};
        return size_t(came);
    }
}

} // namespace engine
