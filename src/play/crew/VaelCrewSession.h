#pragma once
#include "Game.h"
#include "engine/network/PeerNetwork.h"
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Routine.h"
#include "engine/tasks/Task.h"
#include "play/crew/CrewHearing.h"
#include "services/crew/ClockMeasure.h"

#include <map>
#include <memory>
#include <set>
#include <span>

class CrewJoin;
class VaelRemotePlayer;
class VaelWalker;
class VaelWorld;

/// Connects this machine's game with the crew's: carries the world's messages between the machines, tells
/// where this player is, and shows the crewmates. One for the whole program; it survives changes of scene.
class VaelCrewSession final : public Component {
    COMPONENT(VaelCrewSession);

public:
    /// Makes it once.
    static void Create();
    static VaelCrewSession* Instance();

    const std::map<uint64_t, Ref<VaelRemotePlayer>>& Crewmates() const { return crewmates; }

    /// Begins a guest's way into their host's running shift.
    void JoinShift();
    bool Joining() const { return join != nullptr; }

    void Update();

protected:
    void OnCreated() override;
    void OnDisabled() override { ClearCrewmates(); }

private:
    // Joining
    void StepJoin();
    void BeginScene(const std::string& scene);
    void HearTransfers();
    void Offer(uint64_t guest);
    Routine SendWorld(uint64_t guest);
    // The cleaned ground follows while the guest plays and asks for what is needed
    void HearGuest(uint64_t guest, std::span<const uint8_t> message);
    bool AllAreHere() const;
    void AskForGround();
    void HearGround(std::span<const uint8_t> message);
    Routine SendGround(uint64_t guest, int chunk);
    int32_t IdBlockFor(uint64_t guest);
    void WatchHost();
    void TellOfQuietHost();

    VaelWorld* CrewWorld() const;
    void Bind(VaelWorld* world);
    void TellOfRefusal(uint32_t action);
    void Connect();
    void HearWords();
    void HearPoses();
    void SendPose();
    // One time for all: guests measure the host's clock, and the host tells them the sky's
    void StepClock();
    static void TellSky(uint64_t guest);
    void HearClock(uint64_t from, std::span<const uint8_t> message);
    void DropMissing();
    void ClearCrewmates();
    void FreeThingsOf(uint64_t crewmate);

    Ref<VaelWorld> bound;                   ///< the world that the crew shares
    std::map<uint64_t, uint64_t> connected; ///< crewmates, each with their connection
    Ref<VaelWalker> walker;
    std::map<uint64_t, Ref<VaelRemotePlayer>> crewmates;
    double nextPose = 0;
    double nextQuietNotice = 0;
    double hostSeen = 0; ///< when a guest was last connected to them; unscaled time
    ClockMeasure hostClock;
    double nextSky = 0;

    std::shared_ptr<CrewJoin> join;
    bool joinShown = false;
    Task<void> ownSaved = DoneTask();     ///< this player's own world, before they leave it
    CrewHearing words;                    ///< also for the world that is still on its way
    std::map<uint64_t, double> sent;      ///< until when a guest gets no other copy of the world
    std::set<uint64_t> sending;           ///< guests whose copy of the world is on its way
    std::map<uint64_t, int32_t> idBlocks; ///< given to guests
    /// Chunks of ground that guests wait for, by their connections.
    std::map<uint64_t, std::set<int>> asked;
};
