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

/// Connects this computer's game with the crew: exchanges the world's messages, sends this player's pose, and
/// shows the crewmates' astronauts. There is one for the whole program, which survives changes of scene.
class VaelCrewSession final : public Component {
    COMPONENT(VaelCrewSession);

public:
    /// Creates the session if there is none.
    static void Create();
    static VaelCrewSession* Instance();

    const std::map<uint64_t, Ref<VaelRemotePlayer>>& Crewmates() const { return crewmates; }

    /// Begins to bring this player into the host's world, as a guest.
    void JoinShift();
    bool Joining() const { return join != nullptr; }

    void Update();

protected:
    void OnCreated() override;
    void OnDisabled() override { ClearCrewmates(); }

private:
    // Taking a guest into the host's world. `HearTransfers` also passes on the messages about cleaned ground.
    void StepJoin();
    void BeginScene(const std::string& scene);
    void HearTransfers();
    void Offer(uint64_t guest);
    Routine SendWorld(uint64_t guest);
    // Cleaned ground, which guests request while they play. `HearGuest` also hears requests for the whole
    // world.
    void HearGuest(uint64_t guest, std::span<const uint8_t> message);
    bool AllAreHere() const;
    void AskForGround();
    void HearGround(std::span<const uint8_t> message);
    Routine SendGround(uint64_t guest, int chunk);
    // Ids for guests' records, and what guests do when the host doesn't answer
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
    // Shared time: guests measure the host's clock, and the host sends them the time of day in the sky
    void StepClock();
    static void TellSky(uint64_t guest);
    void HearClock(uint64_t from, std::span<const uint8_t> message);
    // Removing crewmates' astronauts, and freeing what they held
    void DropMissing();
    void ClearCrewmates();
    void FreeThingsOf(uint64_t crewmate);

    Ref<VaelWorld> bound;                   ///< the world that the crew shares
    std::map<uint64_t, uint64_t> connected; ///< crewmates, each with the number of their connection
    Ref<VaelWalker> walker;
    std::map<uint64_t, Ref<VaelRemotePlayer>> crewmates;
    double nextPose = 0;
    double nextQuietNotice = 0;
    double hostSeen = 0; ///< when this guest was last connected to the host; unscaled time
    ClockMeasure hostClock;
    double nextSky = 0;

    std::shared_ptr<CrewJoin> join;
    bool joinShown = false;
    Task<void> ownSaved = DoneTask(); ///< the save of this player's own world, before they leave it
    CrewHearing words; ///< crewmates' messages, kept also while the shared world is being fetched
    std::map<uint64_t, double> sent;      ///< when a guest can get another copy of the world; unscaled time
    std::set<uint64_t> sending;           ///< guests who are being sent a copy of the world
    std::map<uint64_t, int32_t> idBlocks; ///< the first id of the block that each guest was given
    /// Chunks of ground that are being sent to guests, by the number of the guest's connection.
    std::map<uint64_t, std::set<int>> asked;
};
