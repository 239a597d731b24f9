#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"
#include "services/crew/service/CrewWords.h"

#include <deque>
#include <vector>

/// This machine's part in the network: its line to the online service, its crew as the service tells it, and
/// a line to each crewmate. `VaelOnline`, `VaelLobby` and `VaelNet` show it to the game. Main thread only.
class CrewLink {
public:
    /// `port`: where the datagrams come in, which friends in the same house are told.
    CrewLink(const KeyPair& key, Datagrams& datagrams, uint16_t port);

    /// Signs in there, and leaves the service before.
    void UseService(const SealKey& service, NetAddress address);
    /// Looks for a service in the same house that knows the crew with the asked code, or any public one when
    /// there is no code, and asks there.
    void FindService(CrewAsk ask);
    bool SignedIn() const { return signedIn; }
    bool HasService() const { return service != 0; }
    bool Searching() const { return searchUntil > 0; }

    /// Waits until this machine is signed in.
    void Ask(CrewAsk ask);
    /// This machine's crew; without a code while it belongs to none.
    const CrewNews& Crew() const { return crew; }
    /// Everything that the service tells.
    Event<const CrewNews&> Told;

    void Step(double now);
    PeerNetwork& Network() { return network; }
    /// What crewmates sent, the oldest first.
    bool Receive(int channel, PeerNetwork::Message& message);

private:
    void HearService(std::span<const uint8_t> message);
    void Hear(const CrewNews& news);
    void Send(const CrewAsk& ask);
    void FollowCrew();
    void CallOut();

    Datagrams& datagrams;
    uint16_t port;
    uint64_t service = 0;
    bool signedIn = false, asked = false;
    std::vector<CrewAsk> waiting;
    std::vector<uint64_t> crewmates;
    std::deque<PeerNetwork::Message> words; ///< of channel 1, on which the service speaks, too
    CrewNews crew;
    CrewAsk searched;
    double now = 0, searchUntil = 0, nextCall = 0;
    PeerNetwork network;
};
