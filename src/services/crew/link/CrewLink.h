#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"
#include "services/crew/service/CrewWords.h"
#include "services/crew/service/HouseCall.h"

#include <vector>

/// This computer's part in the network: the connection to the online service, the crew as the service
/// describes it, and a connection to each crewmate. The game uses it through `VaelOnline`, `VaelLobby` and
/// `VaelNet`. Main thread only.
class CrewLink {
public:
    /// `port` is where `datagrams` arrive. Crewmates on the same home network connect to it.
    CrewLink(const KeyPair& key, Datagrams& datagrams, uint16_t port);

    /// Signs in to this service, after leaving the previous one.
    void UseService(const SealKey& service, NetAddress address);
    /// Searches the home network for the service that has the crew with the request's code, and sends it the
    /// request.
    void FindService(CrewAsk ask);
    /// Searches the home network for crews that anybody may join; `Told` brings the list.
    void FindOpenCrews();
    bool Searching() const { return callsLeft > 0; } ///< on the home network, by one of these two functions
    bool SignedIn() const { return signedIn; }

    /// Sends a request once this computer is signed in. After a request that changes the player's crew, older
    /// news about the player's crew is ignored: it would put the player back into the old one.
    void Ask(CrewAsk ask);
    /// The player's crew; its code is empty if there is none. If the service has forgotten the crew, the
    /// connections to its members stay open until the player leaves or joins another crew.
    const CrewNews& Crew() const { return crew; }
    /// Raised for news from the service, with what `FindOpenCrews` has found, and if `FindService` finds
    /// nothing.
    Event<const CrewNews&> Told;

    void Step(double now);
    PeerNetwork& Network() { return network; }

private:
    void HearService(std::span<const uint8_t> message);
    void Hear(const CrewNews& news);
    void Send(CrewAsk ask);
    void FollowCrew();
    void BeginSearch(HouseCall call, int calls);
    void CallOut();
    void HearAnswer(std::span<const uint8_t> datagram, NetAddress from);
    void EndSearch();

    Datagrams& datagrams;
    uint16_t port;
    uint64_t service = 0;
    bool signedIn = false, asked = false;
    std::vector<CrewAsk> waiting;
    std::vector<uint64_t> crewmates;
    /// The numbers of the last request, and of the last one that changed the player's crew.
    uint32_t lastAsk = 0, countsFrom = 0;
    CrewNews crew;

    HouseCall call;
    CrewAsk searched;                           ///< to be sent once `FindService` has found the service
    std::map<std::string, CrewNews::Crew> open; ///< open crews that have answered, by code
    int callsLeft = 0; ///< calls still to be sent, plus 1; 0 while no search is running
    double now = 0, nextCall = 0;
    PeerNetwork network;
};
