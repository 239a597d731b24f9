#include "services/crew/service/CrewService.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::string_view CodeLetters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789"; // none that look alike
constexpr int CodeLength = 6, SmallestCrew = 2, LargestCrew = 16, MostFound = 50;
constexpr double LostSeconds = 20;        // without a line somebody still belongs to his crew for so long
constexpr int MostWrongCodes = 10;        // in a minute: codes can't be tried out
constexpr uint8_t Public = 1, Closed = 2; // of `CrewAsk::openTo`
constexpr std::string_view CallHead = "Halvane?", AnswerHead = "Halvane!";

/// False, and nothing changes, when they would become more than others can be told.
bool Change(CrewFacts& facts, const CrewFacts& changed) {
    CrewFacts next = facts;
    for (auto& [name, text] : changed) next[name] = text;
    if (!SoundFacts(next)) return false;
    facts = std::move(next);
    return true;
}

} // namespace

CrewService::CrewService(const KeyPair& key, Datagrams& datagrams)
    : key(key), datagrams(datagrams),
      network(key, datagrams,
              {.mostPeers = 2000,
               .strangers = true,
               .mayRelay =
                   [this](uint64_t from, uint64_t to) {
                       auto one = players.find(from), other = players.find(to);
                       return one != players.end() && other != players.end() && !one->second.code.empty() &&
                              one->second.code == other->second.code;
                   },
               .others = [this](auto datagram, NetAddress from) { AnswerCall(datagram, from); }}) {}

std::vector<uint8_t> CrewService::Call(std::string_view code) {
    std::string call = Format("{}{}", CallHead, code);
    return {call.begin(), call.end()};
}

std::optional<SealKey> CrewService::ReadAnswer(std::span<const uint8_t> datagram) {
    SealKey found;
    if (datagram.size() != AnswerHead.size() + found.size() ||
        !std::equal(AnswerHead.begin(), AnswerHead.end(), datagram.begin()))
        return std::nullopt;
    std::copy_n(datagram.begin() + AnswerHead.size(), found.size(), found.begin());
    return found;
}

void CrewService::AnswerCall(std::span<const uint8_t> datagram, NetAddress from) {
    std::string_view text(reinterpret_cast<const char*>(datagram.data()), datagram.size());
    if (!text.starts_with(CallHead)) return;
    text.remove_prefix(CallHead.size());
    bool known = text.empty()
                     ? std::ranges::any_of(crews, [](auto& crew) { return crew.second.openTo == Public; })
                     : crews.contains(std::string(text));
    if (!known) return;
    std::vector<uint8_t> answer(AnswerHead.begin(), AnswerHead.end());
    answer.insert(answer.end(), key.open.begin(), key.open.end());
    datagrams.Send(from, answer);
}

void CrewService::Step(double time) {
    now = time;
    network.Step(now);
    PeerNetwork::Message message;
    for (int channel = 0; channel < PeerNetwork::Channels; channel++) {
        while (network.Receive(channel, message)) {
            try {
                Require(channel == 1, "Crew ask"); // unheard, the words on others would pile up
                Reader reader(message.bytes);
                CrewAsk ask;
                reader(ask);
                reader.End("Crew ask");
                Hear(message.from, ask);
            } catch (const InvalidData&) {
                network.Remove(message.from);
            }
        }
    }
    std::vector<uint64_t> gone;
    for (auto& [id, player] : players) {
        if (network.Connected(id) || id == owner)
            player.lostAt = 0;
        else if (player.lostAt == 0)
            player.lostAt = now;
        else if (now - player.lostAt > LostSeconds)
            gone.push_back(id);
    }
    for (uint64_t id : gone) {
        Leave(id);
        players.erase(id);
    }
}

void CrewService::Hear(uint64_t from, const CrewAsk& ask) {
    Player& player = players[from];
    using What = CrewAsk::What;
    if (ask.what == What::SignIn) {
        player.key = network.KeyOf(from);
        player.addresses = ask.addresses;
        player.addresses.push_back(network.AddressOf(from));
        Tell(from, {.what = CrewNews::What::Welcome});
        if (auto crew = crews.find(player.code); crew != crews.end()) return TellCrew(crew->second);
        return Tell(from, {.what = CrewNews::What::Left}); // he may still think he belongs to one
    }
    if (player.key == SealKey()) return; // hasn't signed in
    auto crew = crews.find(player.code);
    bool owns = crew != crews.end() && crew->second.members[0] == from;
    switch (ask.what) {
    case What::Create:
        return Create(from, ask);
    case What::Join:
        return Join(from, ask);
    case What::Leave:
        return Leave(from);
    case What::Search:
        return Search(from);
    case What::ChangeCrew:
        if (!owns) return;
        crew->second.openTo = ask.openTo;
        if (!Change(crew->second.about.facts, ask.crew)) return network.Remove(from);
        break;
    case What::ChangeOwn:
        if (!Change(player.facts, ask.own)) return network.Remove(from);
        break;
    case What::SignIn:
        break;
    }
    if (crew != crews.end()) TellCrew(crew->second);
}

std::string CrewService::NewCode() {
    std::string code;
    do {
        code.clear();
        for (int i = 0; i < CodeLength; i++) code += CodeLetters[random() % CodeLetters.size()];
    } while (crews.contains(code));
    return code;
}

void CrewService::Create(uint64_t from, const CrewAsk& ask) {
    Leave(from);
    std::string code = NewCode();
    Crew& crew = crews[code];
    crew.about = {code, 0, std::clamp(ask.capacity, SmallestCrew, LargestCrew), ask.crew};
    crew.openTo = ask.openTo;
    crew.members.push_back(from);
    players[from].code = code;
    players[from].facts = ask.own;
    TellCrew(crew);
}

void CrewService::Join(uint64_t from, const CrewAsk& ask) {
    Player& player = players[from];
    if (now > player.forgetWrongAt) player.wrongCodes = 0, player.forgetWrongAt = now + 60;
    if (player.wrongCodes >= MostWrongCodes) return Refuse(from, CrewNews::Reason::TooOften);
    auto found = crews.find(ask.code);
    if (found == crews.end()) {
        player.wrongCodes++;
        return Refuse(from, CrewNews::Reason::Missing);
    }
    Crew& crew = found->second;
    if (crew.openTo == Closed) return Refuse(from, CrewNews::Reason::Closed);
    if (int(crew.members.size()) >= crew.about.capacity) return Refuse(from, CrewNews::Reason::Full);
    if (player.code != ask.code) {
        Leave(from);
        crew.members.push_back(from);
        player.code = ask.code;
    }
    player.facts = ask.own;
    TellCrew(crew);
}

// The next one owns the crew when its owner leaves.
void CrewService::Leave(uint64_t from) {
    Player& player = players[from];
    auto found = crews.find(std::exchange(player.code, {}));
    if (found == crews.end()) return;
    std::erase(found->second.members, from);
    Tell(from, {.what = CrewNews::What::Left});
    if (found->second.members.empty())
        crews.erase(found);
    else
        TellCrew(found->second);
}

void CrewService::Search(uint64_t from) {
    CrewNews news{.what = CrewNews::What::Found};
    for (auto& [code, crew] : crews) {
        if (crew.openTo != Public || players[from].code == code || int(news.found.size()) == MostFound)
            continue;
        news.found.push_back(crew.about);
        news.found.back().members = int32_t(crew.members.size());
    }
    Tell(from, news);
}

void CrewService::TellCrew(const Crew& crew) {
    CrewNews news{.what = CrewNews::What::Crew, .crew = crew.about};
    news.crew.members = int32_t(crew.members.size());
    for (uint64_t id : crew.members) {
        const Player& player = players[id];
        news.members.push_back({player.key, player.facts, player.addresses});
    }
    for (uint64_t id : crew.members) Tell(id, news);
}

void CrewService::Refuse(uint64_t to, CrewNews::Reason reason) {
    Tell(to, {.what = CrewNews::What::Refused, .reason = reason});
}

void CrewService::Tell(uint64_t to, const CrewNews& news) {
    Writer writer;
    writer(news);
    network.Send(to, 1, writer.Take());
}
