#pragma once
#include "Game.h"
#include "engine/core/Seal.h"
#include "engine/network/Datagrams.h"

#include <map>
#include <string>
#include <vector>

constexpr int ServiceChannel = 3; ///< the channel that is only used between players and the service

/// What players share about a crew or themselves, by name, such as "version", "look" or "ready".
using CrewFacts = std::map<std::string, std::string>;

constexpr int MostCrewFacts = 16;
/// Whether the facts are few and short enough to be sent.
inline bool SoundFacts(const CrewFacts& facts) {
    size_t bytes = 0;
    for (auto& [name, text] : facts) bytes += name.size() + text.size();
    return facts.size() <= MostCrewFacts && bytes <= 1024;
}
template <class V> void VisitFacts(V& v, CrewFacts& facts) {
    v.List(facts, MostCrewFacts, "Crew facts");
    v.Check(SoundFacts(facts), "Crew facts");
}

/// A request to the online service. Unused fields keep their defaults.
struct CrewAsk {
    enum class What : uint8_t {
        SignIn,
        Create,
        Join,
        Leave,
        Search,
        ChangeCrew,
        ChangeOwn,
        Last = ChangeOwn
    };
    What what = What::SignIn;
    uint32_t number = 0; ///< counts the requests of one computer
    std::string code;    ///< the code of the crew to join or, for a new one, the code that it should get
    int32_t capacity = 0;
    uint8_t openTo = 0; ///< a `VaelLobby::Privacy`
    CrewFacts crew, own;
    std::vector<NetAddress> addresses; ///< where players on the same home network can reach this one
    std::vector<uint64_t> known;       ///< net ids of players who may join a new crew even if it is closed

    template <class V> void Visit(V& v) {
        v(what, number, code, capacity, openTo);
        VisitFacts(v, crew);
        VisitFacts(v, own);
        v.List(addresses, 16, "Crew addresses");
        v.List(known, 16, "Crew ask");
        v.Check(what <= What::Last && code.size() <= 16 && openTo <= 2, "Crew ask");
    }
    /// Whether the request can put the player into another crew, or out of theirs.
    bool ChangesCrew() const { return what == What::Create || what == What::Join || what == What::Leave; }
};

/// A message from the service to a player's computer.
struct CrewNews {
    enum class What : uint8_t {
        Welcome, ///< signed in
        Crew,    ///< the current state of the player's crew
        Left,    ///< the player belongs to no crew
        Refused,
        Found, ///< crews that anybody may join
        Last = Found
    };
    enum class Reason : uint8_t { None, Missing, Full, Closed, TooOften, Last = TooOften };
    struct Member {
        SealKey key{};
        CrewFacts facts;
        std::vector<NetAddress> addresses;
        template <class V> void Visit(V& v) {
            v(key);
            VisitFacts(v, facts);
            v.List(addresses, 17, "Crew addresses");
        }
    };
    struct Crew {
        std::string code;
        int32_t members = 0, capacity = 0;
        CrewFacts facts;
        template <class V> void Visit(V& v) {
            v(code, members, capacity);
            VisitFacts(v, facts);
        }
    };

    /// What the service's operators set for all games of the mobile edition.
    struct Setting {
        std::string key, value;
        template <class V> void Visit(V& v) { v(key, value); }
    };

    What what = What::Welcome;
    Reason reason = Reason::None;
    uint32_t heard = 0; ///< number of the last request that the service had received when it sent this
    Crew crew;
    std::vector<Member> members; ///< owner first
    std::vector<Crew> found;
    std::vector<Setting> settings; ///< sent with `Welcome`

    template <class V> void Visit(V& v) {
        v(what, reason, heard, crew);
        v.List(members, 16, "Crew members");
        v.List(found, 50, "Crews");
        v.List(settings, 100, "Settings");
        v.Check(what <= What::Last && reason <= Reason::Last, "Crew news");
    }
};
