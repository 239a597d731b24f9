#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"
#include "services/crew/service/CrewWords.h"
#include "services/crew/service/HouseCall.h"

#include <vector>

/// This machine's part in the network: its line to the online service, its crew as the service tells it, and
/// a line to each crewmate. `VaelOnline`, `VaelLobby` and `VaelNet` show it to the game. Main thread only.
class CrewLink {
public:
    /// `port`: where the datagrams come in, which friends in the same house are told.
    CrewLink(const KeyPair& key, Datagrams& datagrams, uint16_t port);

    /// Signs in there, and leaves the service before.
    void UseService(const SealKey& service, NetAddress address);
    /// Looks for the service in the same house that knows the crew with the asked code, and asks there.
    void FindService(CrewAsk ask);
    /// Lists the crews of this house that anybody may join.
    void FindOpenCrews();
    bool SignedIn() const { return signedIn; }
    bool HasService() const { return service != 0; }

    /// Waits until this machine is signed in. What the service says of a crew counts only once it has heard
    /// where the player wants to be: older news would pull them back.
    void Ask(CrewAsk ask);
    /// This machine's crew; without a code while it belongs to none. The lines to its members last until the
    /// player is in another one, or leaves: the service may have forgotten a crew that is still there.
    const CrewNews& Crew() const { return crew; }
    /// Everything that the service tells.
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
    uint32_t lastAsk = 0, countsFrom = 0; ///< the last one that changed the crew
    CrewNews crew;

    HouseCall call;
    CrewAsk searched;                           ///< what it is about, when it has a code
    std::map<std::string, CrewNews::Crew> open; ///< that answered, by their codes
    int callsLeft = 0;                          ///< and one for the end of the search
    double now = 0, nextCall = 0;
    PeerNetwork network;
};
