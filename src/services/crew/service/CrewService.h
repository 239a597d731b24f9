#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"
#include "services/crew/service/CrewWords.h"

#include <map>
#include <optional>
#include <random>
#include <set>

/// The online service. It keeps track of players who are signed in and of their crews, sends the members of a
/// crew each other's keys and addresses, and relays datagrams between members who can't reach each other
/// directly. It runs as a program of its own for players everywhere, or inside a crew founder's game for one
/// home network. It stores nothing about players on disk: a player's key is the only proof of who they are.
class CrewService {
public:
    static constexpr uint16_t Port = 47811; ///< UDP; a game uses one of the next few if this is taken
    // How many ports are tried: each game on a computer that founds a crew for its home network needs one.
    static constexpr int Ports = 16;

    CrewService(const KeyPair& key, Datagrams& datagrams);

    /// Makes this the service of a home network, run by this player's game. The player never counts as lost,
    /// however long the computer was suspended. Only such a service answers calls from the home network.
    void BelongTo(uint64_t player) { owner = player; }

    /// Sent to everybody who signs in.
    std::vector<CrewNews::Setting> settings;

    void Step(double now);
    const SealKey& PublicKey() const { return key.open; }
    /// Whether everything sent has arrived.
    bool Idle() const { return network.Waiting() == 0; }

private:
    struct Player {
        SealKey key{};
        std::string code; ///< of the player's crew
        CrewFacts facts;
        std::vector<NetAddress> addresses;
        uint32_t heard = 0;      ///< the number of their last request
        bool uninformed = false; ///< the crew has changed since the player was last sent its state
        bool searches = false;   ///< the player waits for a list of open crews
        double nextNews = 0;     ///< when either can be sent, at the pace of `NewsPace`
        double lostAt = 0;       ///< when their connection was lost; 0 while they are connected
    };
    struct Crew {
        CrewNews::Crew about;
        uint8_t openTo = 0;
        std::vector<uint64_t> members; ///< owner first
        std::set<uint64_t> known;      ///< players who may return even if the crew is closed
        std::optional<SealKey> secret; ///< the `SlowKey` of its code, once needed on the home network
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
    std::string NewCode(uint64_t founder, const std::string& wish);
    void ForgetTries();

    KeyPair key;
    Datagrams& datagrams;
    std::map<uint64_t, Player> players;
    std::map<std::string, Crew> crews;
    std::random_device random; ///< for codes: no player can compute others from those they know
    double now = 0;
    // In this minute, by IP address
    std::map<uint32_t, int> wrongCodes, wishes; ///< codes that no crew had, and codes asked for a new crew
    int allWrongCodes = 0;
    double forgetTriesAt = 0;
    double callsSince = 0;
    int calls = 0;         ///< from the home network, in this second
    double nextSecret = 0; ///< when the next `Crew::secret` may be computed
    uint64_t owner = 0;
    PeerNetwork network;
};
