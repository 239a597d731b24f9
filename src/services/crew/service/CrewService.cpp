#include "services/crew/service/CrewService.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "services/crew/service/HouseCall.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

constexpr std::string_view CodeLetters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789"; // without I, O, 0 and 1
constexpr int CodeLength = 6, SmallestCrew = 2, LargestCrew = 16, MostFound = 50;
constexpr double LostSeconds = 20;      // a player without a connection stays in their crew for this long
constexpr size_t LongestAsk = 32 << 10; // bytes in a player's request
// Limits on wrong codes per minute, so that nobody finds a crew by guessing. Each address may send
// `MostWrongCodes`. Once there were `ManyWrongCodes` from all addresses, each may only send one, so that
// players with the right code can still join.
constexpr int MostWrongCodes = 10, ManyWrongCodes = 100;
// Codes that founders at one address may ask for in a minute. The answer shows whether another crew has that
// code. After a restart of the service, each crew needs its old one, and a school may have dozens of crews.
constexpr int MostWishes = 100;
constexpr uint8_t Public = 1, Closed = 2; // values of `CrewAsk::openTo`
constexpr int MostCalls = 50;             // calls from the home network that are answered per second
constexpr size_t MostOwed = 128 << 10;    // a player for whom more bytes are waiting is disconnected
// Bytes per second that each player is sent about crews, on average. Otherwise, a few strangers who change
// their facts or search without pause could fill the service's connection, and those of their crewmates.
constexpr double NewsPace = 50'000;

/// Returns false and changes nothing if the facts would become too many or too long to pass on.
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
               .longestMessage = LongestAsk,
               .mayRelay =
                   [this](uint64_t from, uint64_t to) {
                       auto one = players.find(from), other = players.find(to);
                       return one != players.end() && other != players.end() && !one->second.code.empty() &&
                              one->second.code == other->second.code;
                   },
               .others = [this](auto datagram, NetAddress from) { AnswerCall(datagram, from); }}) {}

void CrewService::AnswerCall(std::span<const uint8_t> datagram, NetAddress from) {
    if (owner == 0) return; // only the service of a home network answers calls
    if (now > callsSince + 1) {
        callsSince = now;
        calls = 0;
    }
    if (++calls > MostCalls) return;
    std::vector<SealKey> secrets;
    std::vector<CrewNews::Crew> open;
    for (auto& [code, crew] : crews) {
        if (!crew.secret && now >= nextSecret) {
            crew.secret = SlowKey(code); // only one a second, so that strangers can't stop the founder's game
            nextSecret = now + 1;
        }
        if (crew.secret) secrets.push_back(*crew.secret);
        // There is room for one. The owner's game also keeps crews that others have founded or taken over.
        if (crew.openTo == Public && (open.empty() || crew.members[0] == owner)) open = {About(crew)};
    }
    if (auto answer = HouseCall::AnswerTo(datagram, key.open, secrets, open)) datagrams.Send(from, *answer);
}

void CrewService::Step(double time) {
    now = time;
    network.Step(now);
    PeerNetwork::Message message;
    for (int channel = 0; channel < PeerNetwork::Channels; channel++) {
        while (network.Receive(channel, message)) {
            try {
                Require(channel == ServiceChannel, "Crew ask");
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
    for (auto& [id, player] : players) {
        if (now < player.nextNews || !network.Connected(id) || network.Waiting(id) > 0) continue;
        if (std::exchange(player.searches, false)) Search(id);
        if (player.uninformed) Inform(id);
    }
}

void CrewService::Hear(uint64_t from, const CrewAsk& ask) {
    Player& player = players[from];
    player.heard = ask.number;
    using What = CrewAsk::What;
    if (ask.what == What::SignIn) {
        player.key = network.KeyOf(from);
        player.addresses = ask.addresses;
        player.addresses.push_back(network.AddressOf(from));
        Tell(from, {.what = CrewNews::What::Welcome, .settings = settings});
        if (auto crew = crews.find(player.code); crew != crews.end()) return TellCrew(crew->second);
        return Inform(from); // the player's game may still show an old crew
    }
    if (player.key == SealKey()) return; // the player hasn't signed in
    auto crew = crews.find(player.code);
    bool owns = crew != crews.end() && crew->second.members[0] == from;
    switch (ask.what) {
    case What::Create:
        return Create(from, ask);
    case What::Join:
        return Join(from, ask);
    case What::Leave:
        Leave(from);
        return Inform(from);
    case What::Search:
        player.searches = true;
        return;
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

/// Begins to count tried codes anew if a minute has passed.
void CrewService::ForgetTries() {
    if (now <= forgetTriesAt) return;
    wrongCodes.clear();
    wishes.clear();
    allWrongCodes = 0;
    forgetTriesAt = now + 60;
}

/// Returns the code that was asked for if it is valid and free, otherwise a random one. So crews keep their
/// codes when the service is restarted.
std::string CrewService::NewCode(uint64_t founder, const std::string& wish) {
    ForgetTries();
    bool sound = wish.size() == CodeLength && wish.find_first_not_of(CodeLetters) == wish.npos;
    bool allowed = sound && ++wishes[network.ProvenAddressOf(founder).ip] <= MostWishes;
    if (allowed && !crews.contains(wish)) return wish;
    std::string code;
    do {
        code.clear();
        for (int i = 0; i < CodeLength; i++) code += CodeLetters[random() % CodeLetters.size()];
    } while (crews.contains(code));
    return code;
}

void CrewService::Create(uint64_t from, const CrewAsk& ask) {
    Leave(from);
    std::string code = NewCode(from, ask.code);
    Crew& crew = crews[code];
    crew.about = {code, 0, std::clamp(ask.capacity, SmallestCrew, LargestCrew), ask.crew};
    crew.openTo = ask.openTo;
    crew.members.push_back(from);
    crew.known.insert(ask.known.begin(), ask.known.end());
    crew.known.insert(from);
    players[from].code = code;
    players[from].facts = ask.own;
    TellCrew(crew);
}

void CrewService::Join(uint64_t from, const CrewAsk& ask) {
    Player& player = players[from];
    ForgetTries();
    int& wrong = wrongCodes[network.ProvenAddressOf(from).ip]; // by address, since anybody can make new keys
    if (wrong >= (allWrongCodes < ManyWrongCodes ? MostWrongCodes : 1))
        return Refuse(from, CrewNews::Reason::TooOften);
    auto found = crews.find(ask.code);
    if (found == crews.end()) {
        wrong++;
        allWrongCodes++;
        return Refuse(from, CrewNews::Reason::Missing);
    }
    Crew& crew = found->second;
    if (player.code != ask.code) { // if it's the same, the player returns to a place that was kept
        if (crew.openTo == Closed && !crew.known.contains(from))
            return Refuse(from, CrewNews::Reason::Closed);
        if (int(crew.members.size()) >= crew.about.capacity) return Refuse(from, CrewNews::Reason::Full);
        Leave(from);
        crew.members.push_back(from);
        crew.known.insert(from);
        player.code = ask.code;
    }
    player.facts = ask.own;
    TellCrew(crew);
}

// When the owner leaves, the next member owns the crew.
void CrewService::Leave(uint64_t from) {
    Player& player = players[from];
    auto found = crews.find(std::exchange(player.code, {}));
    if (found == crews.end()) return;
    std::erase(found->second.members, from);
    if (found->second.members.empty())
        crews.erase(found);
    else
        TellCrew(found->second);
}

/// If there are too many open crews for one list, each search finds others, so that nobody can hide crews
/// behind fifty of their own.
void CrewService::Search(uint64_t from) {
    std::vector<const Crew*> open, chosen;
    for (auto& [code, crew] : crews) {
        if (crew.openTo == Public && players[from].code != code) open.push_back(&crew);
    }
    std::ranges::sample(open, std::back_inserter(chosen), MostFound, std::mt19937(random()));
    CrewNews news{.what = CrewNews::What::Found};
    for (const Crew* crew : chosen) news.found.push_back(About(*crew));
    Tell(from, news);
}

CrewNews::Crew CrewService::About(const Crew& crew) const {
    CrewNews::Crew about = crew.about;
    about.members = int32_t(crew.members.size());
    return about;
}

/// Marks all members as uninformed. Each is sent the crew's current state once earlier messages have arrived,
/// so that a crew which changes often doesn't fill the memory with messages.
void CrewService::TellCrew(const Crew& crew) {
    for (uint64_t id : crew.members) players[id].uninformed = true;
}

void CrewService::Inform(uint64_t to) {
    players[to].uninformed = false;
    auto crew = crews.find(players[to].code);
    if (crew == crews.end()) return Tell(to, {.what = CrewNews::What::Left});
    CrewNews news{.what = CrewNews::What::Crew, .crew = About(crew->second)};
    for (uint64_t id : crew->second.members) {
        const Player& player = players[id];
        news.members.push_back({player.key, player.facts, player.addresses});
    }
    Tell(to, std::move(news));
}

void CrewService::Refuse(uint64_t to, CrewNews::Reason reason) {
    Tell(to, {.what = CrewNews::What::Refused, .reason = reason});
}

void CrewService::Tell(uint64_t to, CrewNews news) {
    if (network.Waiting(to) > MostOwed) return network.Remove(to);
    news.heard = players[to].heard;
    Writer writer;
    writer(news);
    double& next = players[to].nextNews;
    next = std::max(next, now) + double(writer.Size()) / NewsPace;
    network.Send(to, ServiceChannel, writer.Take());
}
