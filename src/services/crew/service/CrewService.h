#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"
#include "services/crew/service/CrewWords.h"

#include <map>
#include <random>
#include <set>

/// The online service: knows who is signed in and which crews there are, tells a crew's members each other's
/// keys and addresses, and passes on datagrams between members who can't reach each other. A program of its
/// own for the whole world, or part of the host's game for one house. Keeps nothing on a disk: keys are all
/// the proof of who somebody is.
class CrewService {
public:
    static constexpr uint16_t Port = 47811; ///< and the next few, when it is taken
    static constexpr int Ports = 16;        // crews that can be founded on one machine

    CrewService(const KeyPair& key, Datagrams& datagrams);

    /// The player at whose machine it runs, for the crews of one house: never lost, however long that machine
    /// slept. Only such a service answers calls into the house.
    void BelongTo(uint64_t player) { owner = player; }

    /// Told to everybody who signs in.
    std::vector<CrewNews::Setting> settings;

    void Step(double now);
    const SealKey& PublicKey() const { return key.open; }
    /// Nobody waits for something that it has told them.
    bool Idle() const { return network.Waiting() == 0; }

private:
    struct Player {
        SealKey key{};
        std::string code; ///< of the player's crew
        CrewFacts facts;
        std::vector<NetAddress> addresses;
        uint32_t heard = 0;      ///< the number of the last thing that they asked
        bool uninformed = false; ///< their crew has changed, and they don't know yet
        double lostAt = 0;       ///< since when there has been no line to them; 0 while there is one
    };
    struct Crew {
        CrewNews::Crew about;
        uint8_t openTo = 0;
        std::vector<uint64_t> members; ///< the owner first
        std::set<uint64_t> known;      ///< who ever belonged to it: they come back, also when it is closed
    };

    void Hear(uint64_t from, const CrewAsk& ask);
    void Create(uint64_t from, const CrewAsk& ask);
    void Join(uint64_t from, const CrewAsk& ask);
    void Leave(uint64_t from);
    void Search(uint64_t from);
    void TellCrew(const Crew& crew);
    void Inform(uint64_t player);
    void Tell(uint64_t to, CrewNews news);
    void Refuse(uint64_t to, CrewNews::Reason reason);
    void AnswerCall(std::span<const uint8_t> datagram, NetAddress from);
    CrewNews::Crew About(const Crew& crew) const;
    std::string NewCode(const std::string& wish);

    KeyPair key;
    Datagrams& datagrams;
    std::map<uint64_t, Player> players;
    std::map<std::string, Crew> crews;
    std::mt19937_64 random{std::random_device{}()};
    double now = 0;
    std::map<uint32_t, int> wrongCodes; ///< in this minute, by the addresses from which they came
    int allWrongCodes = 0;
    double forgetWrongAt = 0;
    double callsSince = 0;
    int calls = 0; ///< into the house, in this second
    uint64_t owner = 0;
    PeerNetwork network;
};
