#include "services/crew/link/CrewLink.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "services/crew/service/CrewService.h"

#include <algorithm>
#include <utility>

namespace {
// A search for one crew ends after `SearchCalls` calls at the latest, a search for open crews after
// `GatherCalls`. There is no time limit, because it could pass before the first call, while a game that has
// just started draws a long frame.
constexpr int SearchCalls = 20, GatherCalls = 4;
constexpr double CallEvery = 0.3; // seconds
constexpr size_t MostOpen = 50;   // crews that a search of the home network lists
constexpr uint32_t NotSent = 0xffffffff;
} // namespace

CrewLink::CrewLink(const KeyPair& key, Datagrams& datagrams, uint16_t port)
    : datagrams(datagrams), port(port),
      network(key, datagrams,
              {.others = [this](auto datagram, NetAddress from) { HearAnswer(datagram, from); }}) {}

void CrewLink::UseService(const SealKey& key, NetAddress address) {
    uint64_t id = PeerNetwork::IdOf(key);
    callsLeft = 0;
    if (id != service && service != 0) {
        network.Remove(service);
        crew = {};
        FollowCrew();
    }
    if (id != service) signedIn = asked = false;
    service = id;
    network.Add(key, std::span(&address, 1), false);
    network.UseRelay(service);
}

// On the home network

void CrewLink::FindService(CrewAsk ask) {
    BeginSearch(HouseCall(ask.code), SearchCalls);
    searched = std::move(ask);
}

void CrewLink::FindOpenCrews() { BeginSearch(HouseCall(), GatherCalls); }

void CrewLink::BeginSearch(HouseCall next, int calls) {
    call = std::move(next);
    open.clear();
    callsLeft = calls + 1;
    nextCall = 0;
}

// Sends the next call to all computers on the home network, and to other games on this computer.
void CrewLink::CallOut() {
    if (callsLeft == 0 || now < nextCall) return;
    if (--callsLeft == 0) return EndSearch();
    nextCall = now + CallEvery;
    std::vector<uint8_t> datagram = call.Datagram();
    for (NetAddress place : NetAddress::Everybody()) {
        for (int i = 0; i < CrewService::Ports; i++)
            datagrams.Send({place.ip, uint16_t(CrewService::Port + i)}, datagram);
    }
    // A firewall on this computer only lets in answers from addresses to which something was sent directly.
    // So the call also goes to the reachable computers in the system's ARP table. A computer that tries to
    // answer appears there at once, or after 5 s if it had contacted this computer before.
    for (NetAddress neighbour : NetAddress::Neighbours())
        datagrams.Send({neighbour.ip, CrewService::Port}, datagram);
}

void CrewLink::HearAnswer(std::span<const uint8_t> datagram, NetAddress from) {
    auto answer = callsLeft > 0 ? call.Read(datagram) : std::nullopt;
    if (!answer) return;
    for (CrewNews::Crew& found : answer->open) {
        if (found.code != crew.crew.code && open.size() < MostOpen) open[found.code] = std::move(found);
    }
    if (call.Code().empty()) return;
    UseService(answer->service, from);
    Ask(searched);
}

void CrewLink::EndSearch() {
    CrewNews news{.what = CrewNews::What::Found};
    if (!call.Code().empty()) {
        news = {.what = CrewNews::What::Refused, .reason = CrewNews::Reason::Missing};
        LogWarning(
            "No crew on this network answered. If its founder has a firewall, it must let in UDP port {}.",
            CrewService::Port);
    }
    for (auto& [code, found] : std::exchange(open, {})) news.found.push_back(std::move(found));
    Told(news);
}

// The service

void CrewLink::Ask(CrewAsk ask) {
    if (ask.what == CrewAsk::What::Leave) {
        crew = {};
        FollowCrew();
    }
    if (ask.ChangesCrew()) countsFrom = NotSent;
    if (signedIn)
        Send(std::move(ask));
    else
        waiting.push_back(std::move(ask));
}

void CrewLink::Send(CrewAsk ask) {
    ask.number = ++lastAsk;
    if (ask.ChangesCrew()) countsFrom = ask.number;
    Writer writer;
    writer(ask);
    network.Send(service, ServiceChannel, writer.Take());
}

void CrewLink::Step(double time) {
    now = time;
    network.Step(now);
    CallOut();
    PeerNetwork::Message message;
    while (network.Receive(ServiceChannel, message)) {
        if (message.from == service) HearService(message.bytes);
    }
    bool connected = service != 0 && network.Connected(service);
    if (!connected) signedIn = asked = false;
    if (connected && !asked) {
        CrewAsk signIn{.what = CrewAsk::What::SignIn, .addresses = NetAddress::Own()};
        if (signIn.addresses.size() > 16) signIn.addresses.resize(16);
        for (NetAddress& address : signIn.addresses) address.port = port;
        Send(signIn);
        asked = true;
    }
}

void CrewLink::HearService(std::span<const uint8_t> message) {
    try {
        Reader reader(message);
        CrewNews news;
        reader(news);
        reader.End("Crew news");
        Hear(news);
    } catch (const InvalidData& error) {
        LogErrorOnce(Format("The online service said something strange: {}", error.what()));
    }
}

void CrewLink::Hear(const CrewNews& news) {
    using What = CrewNews::What;
    if (news.what != What::Welcome && news.what != What::Found && news.heard < countsFrom) return;
    if (news.what == What::Welcome) {
        signedIn = true;
        for (CrewAsk& ask : std::exchange(waiting, {})) Send(std::move(ask));
    } else if (news.what == What::Crew) {
        crew = news;
        FollowCrew();
    } else if (news.what == What::Left) {
        crew = news;
    }
    Told(news);
}

// Keeps a connection to each member, and to no other player.
void CrewLink::FollowCrew() {
    std::vector<uint64_t> now;
    for (const CrewNews::Member& member : crew.members) {
        uint64_t id = PeerNetwork::IdOf(member.key);
        if (id == network.OwnId() || id == service) continue;
        now.push_back(id);
        network.Add(member.key, member.addresses);
    }
    for (uint64_t before : crewmates) {
        if (std::ranges::find(now, before) == now.end()) network.Remove(before);
    }
    crewmates = std::move(now);
}
