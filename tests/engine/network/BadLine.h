#pragma once
#include "engine/network/Datagrams.h"

#include <algorithm>
#include <functional>
#include <map>
#include <random>
#include <set>

/// A simulated network with its own clock, which loses, delays and reorders datagrams. With a `rate`, each
/// computer sends through a narrow uplink, whose router queues a little and drops the rest.
struct BadLine {
    using NetAddress = engine::NetAddress;
    /// The most bytes in a datagram: the tunnels of some players carry packets of 1,280 bytes, headers
    /// included.
    static constexpr size_t Longest = 1252;
    struct Port final : engine::Datagrams {
        BadLine& line;
        NetAddress own;
        std::multimap<double, std::pair<NetAddress, std::vector<uint8_t>>> waiting;
        explicit Port(BadLine& line, NetAddress own) : line(line), own(own) { line.ports[own] = this; }
        ~Port() override { line.ports.erase(own); }
        void Send(NetAddress to, std::span<const uint8_t> bytes) override { line.Carry(own, to, bytes); }
        std::optional<size_t> Receive(NetAddress& from, std::span<uint8_t> into) override {
            if (waiting.empty() || waiting.begin()->first > line.now) return std::nullopt;
            auto [sender, bytes] = std::move(waiting.begin()->second);
            waiting.erase(waiting.begin());
            from = sender;
            size_t size = std::min(bytes.size(), into.size());
            std::copy_n(bytes.begin(), size, into.begin());
            return size;
        }
    };
    std::map<NetAddress, Port*> ports;
    std::set<std::pair<NetAddress, NetAddress>> cut;
    std::mt19937 random{5};
    double now = 1, delay = 0.075, shake = 0.03, lost = 0.05;
    /// `rate` is in bytes per second, 0 for no limit. The router queues what it can send within `queue`
    /// seconds.
    double rate = 0, queue = 0.3;
    std::map<NetAddress, double> busyUntil;
    std::function<void(std::vector<uint8_t>&)> spoil;
    int carried = 0;

    void Carry(NetAddress from, NetAddress to, std::span<const uint8_t> bytes) {
        std::uniform_real_distribution<double> dice;
        if (to.ip == 0xffffffff) { // to all computers in the house
            for (auto& [address, other] : std::map(ports)) {
                if (address.port == to.port) Carry(from, address, bytes);
            }
            return;
        }
        auto port = ports.find(to);
        carried++;
        double sent = now;
        if (rate > 0) {
            double& until = busyUntil[from];
            sent = std::max(until, now);
            if (sent - now > queue) return;
            until = sent += double(bytes.size() + 28) / rate; // including the packet's headers
        }
        if (port == ports.end() || bytes.size() > Longest || cut.contains({from, to}) || dice(random) < lost)
            return;
        std::vector<uint8_t> copy(bytes.begin(), bytes.end());
        if (spoil) spoil(copy);
        port->second->waiting.emplace(sent + delay + dice(random) * shake, std::pair(from, std::move(copy)));
    }
};
