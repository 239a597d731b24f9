#include "services/crew/link/CrewLink.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "services/crew/service/CrewService.h"

#include <algorithm>
#include <utility>

namespace {
constexpr double SearchSeconds = 3, CallEvery = 0.3;
constexpr uint32_t Everybody = 0xffffffff, ThisMachine = 0x7f000001;
} // namespace

CrewLink::CrewLink(const KeyPair& key, Datagrams& datagrams, uint16_t port)
    : datagrams(datagrams), port(port),
      network(key, datagrams, {.others = [this](auto datagram, NetAddress from) {
                  auto found = searchUntil > 0 ? CrewService::ReadAnswer(datagram) : std::nullopt;
                  if (!found) return;
                  UseService(*found, from);
                  Ask(searched);
              }}) {}

void CrewLink::UseService(const SealKey& key, NetAddress address) {
    uint64_t id = PeerNetwork::IdOf(key);
    searchUntil = 0;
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

void CrewLink::FindService(CrewAsk ask) {
    searched = std::move(ask);
    searchUntil = now + SearchSeconds;
    nextCall = 0;
}

// To the whole house, and to games on this machine.
void CrewLink::CallOut() {
    if (searchUntil == 0) return;
    if (now > searchUntil) {
        searchUntil = 0;
        return Hear({.what = CrewNews::What::Refused, .reason = CrewNews::Reason::Missing});
    }
    if (now < nextCall) return;
    nextCall = now + CallEvery;
    for (uint32_t ip : {ThisMachine, Everybody}) {
        for (int i = 0; i < CrewService::Ports; i++)
            datagrams.Send({ip, uint16_t(CrewService::Port + i)}, CrewService::Call(searched.code));
    }
}

void CrewLink::Ask(CrewAsk ask) {
    if (signedIn)
        Send(ask);
    else
        waiting.push_back(std::move(ask));
}

void CrewLink::Send(const CrewAsk& ask) {
    Writer writer;
    writer(ask);
    network.Send(service, 1, writer.Take());
}

void CrewLink::Step(double time) {
    now = time;
    network.Step(now);
    CallOut();
    PeerNetwork::Message message;
    while (network.Receive(1, message)) {
        if (message.from == service)
            HearService(message.bytes);
        else
            words.push_back(std::move(message));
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

bool CrewLink::Receive(int channel, PeerNetwork::Message& message) {
    if (channel != 1) return network.Receive(channel, message);
    if (words.empty()) return false;
    message = std::move(words.front());
    words.pop_front();
    return true;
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
    if (news.what == CrewNews::What::Welcome) {
        signedIn = true;
        for (CrewAsk& ask : std::exchange(waiting, {})) Send(ask);
    } else if (news.what == CrewNews::What::Crew || news.what == CrewNews::What::Left) {
        crew = news;
        FollowCrew();
    }
    Told(news);
}

// A line to each member, and to nobody else.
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
