#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"
#include "services/crew/service/CrewWords.h"
#include "services/crew/service/HouseCall.h"

#include <vector>

/// This machine's part in the network: the connection to the online service, the crew as the service
/// describes it, and a connection to each crewmate. The game uses it through `VaelOnline`, `VaelLobby` and
/// `VaelNet`. Main thread only.
class CrewLink {
public:
    /// `port` is where datagrams arrive; friends in the same home are told of it.
    CrewLink(const KeyPair& key, Datagrams& datagrams, uint16_t port);

    /// Signs in to this service, after leaving the previous one.
    void UseService(const SealKey& service, NetAddress address);
    /// Looks in the same home for the service that knows the crew with this code, and sends it the request.
    void FindService(CrewAsk ask);
    /// Lists the crews in the same home that anybody may join.
    void FindOpenCrews();
    bool SignedIn() const { return signedIn; }
    bool HasService() const { return service != 0; }

    /// Sends a request once this machine is signed in. News about a crew is ignored until the service has
    /// heard the latest request that changes crews: older news would pull the player back.
    void Ask(CrewAsk ask);
    /// This machine's crew; without a code if there is none. The connections to its members last until the
    /// player is in another crew, or leaves: the service may have forgotten a crew that still exists.
    const CrewNews& Crew() const { return crew; }
    /// Raised for everything that the service says.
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
    uint32_t lastAsk = 0, countsFrom = 0; ///< `countsFrom`: the last request that changed the crew
    CrewNews crew;

    HouseCall call;
    CrewAsk searched;                           ///< has no code while listing open crews
    std::map<std::string, CrewNews::Crew> open; ///< open crews that have answered, by code
    int callsLeft = 0;                          ///< one more than are sent: the last step ends the search
    double now = 0, nextCall = 0;
    PeerNetwork network;
};
