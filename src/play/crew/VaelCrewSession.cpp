#include "play/crew/VaelCrewSession.h"
#include "engine/core/Finally.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/scene/Scenes.h"
#include "play/crew/CrewJoin.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/body/VaelHelmetLamp.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/look/VaelAstronautLook.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/sky/VaelSolarSystem.h"
#include "play/vehicles/VaelVehiclePassenger.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelNet.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/VaelSharedClock.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/crew/WorldCrew.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"
#include "world/player/WorldScores.h"
#include "world/save/WorldProgress.h"

namespace {

constexpr double PoseEvery = 1.0 / 15;
constexpr double HearMilliseconds = 4; // in each frame, for crewmates' messages
// Bytes. While a guest still has more than this to receive, no more of the world is sent to them.
constexpr size_t MostPending = 256 << 10;
// Bytes. A chunk of ground counts as arrived once its guest has no more than this left to receive.
constexpr size_t FewPending = 64 << 10;
constexpr double CopyEvery = 5;      // seconds until a guest can get another copy of the world
constexpr double SilentSeconds = 30; // without a pose; then a crewmate counts as gone
constexpr float RefusalSeconds = 4;
constexpr double SaveAfterLeaving = 3; // seconds within which the host saves after a crewmate has left
constexpr double HostLostSeconds = 30; // without a connection to the host; then a guest's world ends
constexpr double HostQuietSeconds = 5; // without a pose from the host; then a guest is told

// The first byte of messages on the `Poses` channel that aren't poses
constexpr uint8_t Ping = 28, Pong = 29, Sky = 77;
constexpr size_t MostAsked = 32; // chunks of ground that one guest can request at once
constexpr double SkyEvery = 5;   // seconds until guests are sent the time of day again

uint8_t Byte(float share) { return uint8_t(Clamp01(share) * 255 + 0.5f); }

CrewPose PoseOf(const VaelWalker& walker, const VaelPlayerVisual& visual, const VaelWorld& world,
                bool shared) {
    const AstronautState& state = visual.state;
    CrewPose pose;
    pose.position = walker.Object().Position();
    pose.rotation = walker.Object().Rotation();
    pose.velocity = walker.Object().Get<Body>()->Velocity();
    pose.carried = pose.velocity - walker.OwnVelocity();
    auto flag = [](bool on, int bit) { return uint8_t(on ? bit : 0); };
    pose.flags = flag(state.grounded, CrewPose::Grounded) | flag(state.mounted, CrewPose::Mounted) |
                 flag(state.cleaning, CrewPose::Cleaning) | flag(state.carrying, CrewPose::Carrying) |
                 flag(state.climbing, CrewPose::Climbing) | flag(walker.Knocked(), CrewPose::Flattened);
    if (shared) {
        const PlayerScore& score = world.scores.Of(PlayerId(VaelCrew::LocalPlayerId()));
        pose.sections = score.sections;
        pose.kilograms = float(score.kilograms);
        pose.metres = float(score.distance);
    }
    if (state.tool && state.tool->toolId.size() <= CrewPose::LongestTool) pose.tool = state.tool->toolId;
    pose.toolFill = Byte(state.toolFill);
    pose.lounge = uint8_t(state.lounge);
    pose.coffee = state.mug;
    if (auto* lamp = walker.Object().Get<VaelHelmetLamp>()) {
        pose.lamp = uint8_t(Clamp(lamp->level, 0, 15)) | flag(lamp->on, 128);
        pose.lampPitch = int8_t(Clamp(lamp->pitch, -85.0f, 85.0f));
    }
    pose.gear = flag(state.thrusting, CrewPose::Thrusting) | flag(state.bootsOn, CrewPose::BootsOn) |
                flag(state.jetpackWorn, CrewPose::JetpackWorn) | flag(state.bootsWorn, CrewPose::BootsWorn) |
                uint8_t(Clamp(state.boostsLeft, 0, 7) * CrewPose::BoostsAt);
    if (auto* passenger = walker.Object().Get<VaelVehiclePassenger>(); passenger && passenger->Seat() > 0) {
        pose.vehicle = passenger->Vehicle();
        pose.seat = uint8_t(passenger->Seat());
    } else if (auto* fleet = world.Object().Get<VaelFleet>()) {
        if (auto driven = fleet->Driving()) {
            pose.vehicle = driven->vehicle;
            pose.driven = driven->state;
        }
    }
    return pose;
}

} // namespace

VaelCrewSession* VaelCrewSession::Instance() { return FindFirst<VaelCrewSession>(); }

void VaelCrewSession::Create() {
    if (Instance()) return;
    SceneObject& object = SceneObject::Create("Crew session");
    object.SurviveSceneChanges();
    object.Add<VaelCrewSession>();
}

void VaelCrewSession::OnCreated() {
    VaelLobby::ShareLook(VaelAstronautLook::Local().Encode());
    VaelLobby::ShiftBegins().Add(this, &VaelCrewSession::JoinShift);
    Scenes::Beginning().Add(this, &VaelCrewSession::BeginScene);
}

void VaelCrewSession::Update() {
    StepJoin();
    WatchHost();
    if (!VaelOnline::Initialized() || !VaelLobby::InLobby()) {
        Bind(nullptr);
        return ClearCrewmates();
    }
    HearTransfers();
    AskForGround();
    if (!walker || !walker->Running()) walker = FindFirst<VaelWalker>();
    Bind(CrewWorld());
    Connect();
    HearWords();
    HearPoses();
    DropMissing();
    StepClock();
    if (walker && Time::Unscaled() >= nextPose) SendPose();
}

/// The world that the crew shares: the host's own, or a guest's copy of it. Null until it is ready, and while
/// this player isn't in it.
VaelWorld* VaelCrewSession::CrewWorld() const {
    bool host = VaelLobby::IsHost() && !VaelCrew::Joined();
    bool guest = VaelCrew::Joined() && VaelCrew::HostId() == VaelLobby::HostId();
    if ((!host && !guest) || !walker || VaelSession::Loading()) return nullptr;
    VaelWorld* world = walker->world;
    return world && world->ground.Ready() ? world : nullptr;
}

void VaelCrewSession::Bind(VaelWorld* world) {
    if (bound == world) return;
    if (bound) {
        for (auto [id, line] : connected) bound->crew.Forget({id});
        for (auto& [id, crewmate] : crewmates) FreeThingsOf(id);
        bound->crew.Refused.Remove(this, &VaelCrewSession::TellOfRefusal);
    }
    connected.clear();
    bound = world;
    if (bound) bound->crew.Refused.Add(this, &VaelCrewSession::TellOfRefusal);
    VaelSharedClock::Forget();
    hostClock = {};
    nextSky = 0;
}

void VaelCrewSession::Connect() {
    if (!bound) return;
    std::erase_if(connected, [&](auto& known) {
        auto [id, line] = known;
        if (VaelLobby::IsMember(id) && VaelNet::LineTo(id) == line) return false;
        bound->crew.Forget({id});
        return true;
    });
    for (const VaelLobby::Member& member : VaelLobby::Members()) {
        uint64_t line = member.local ? 0 : VaelNet::LineTo(member.id);
        if (line == 0 || !connected.try_emplace(member.id, line).second) continue;
        bound->crew.Connect({member.id}, [id = member.id](std::span<const uint8_t> message, bool mayBeLost) {
            bool goesAtOnce = mayBeLost && message.size() <= PeerNetwork::LongestUnreliable;
            VaelNet::Send(id, message, VaelNet::Words, !goesAtOnce);
        });
    }
}

void VaelCrewSession::HearWords() {
    // A player needs crewmates' messages only in the shared world, or on the way there. On the way, messages
    // are kept until the player is there; of some kinds, only the newest.
    bool comes = bound || join || VaelCrew::Joined();
    if (!comes) words.Clear();
    PeerNetwork::Message word;
    while (VaelNet::Receive(VaelNet::Words, word)) {
        if (!comes || word.bytes.empty()) continue;
        auto kind = CrewMessage(word.bytes[0]);
        bool newestSaysAll = kind == CrewMessage::BeltRiders || kind == CrewMessage::VehicleList;
        bool fromHost = word.from == (join ? join->host : VaelCrew::HostId());
        if (!bound && newestSaysAll && fromHost) words.DropOlder(word);
        uint64_t from = word.from;
        if (!words.Add(std::move(word))) VaelNet::Close(from);
    }
    if (!bound) return;
    words.Hear(HearMilliseconds, [this](const PeerNetwork::Message& heard) {
        if (bound && connected.contains(heard.from)) bound->crew.Receive({heard.from}, heard.bytes);
    });
}

// Joining, and sending guests the world and its cleaned ground

void VaelCrewSession::JoinShift() {
    uint64_t host = VaelLobby::HostId();
    bool there = VaelCrew::Joined() && VaelCrew::HostId() == host;
    if (host == 0 || VaelLobby::IsHost() || there || (join && join->host == host)) return;
    if (join) join->Cancel();
    words.Clear();
    join = std::make_shared<CrewJoin>(host);
    joinShown = false;
    ownSaved = DoneTask();
    if (VaelSession::InGame() && !VaelCrew::Joined() && walker && walker->world)
        ownSaved = walker->world->progress.Save(true);
}

void VaelCrewSession::StepJoin() {
    if (!join) return;
    if (!ownSaved.Done()) return;
    if (ownSaved.Failed()) { // joining would lose what the player did in their own world
        VaelLobby::ReportError(VaelLoc::T("Save unavailable. Try again in a moment."));
        join->Cancel();
        return join.reset();
    }
    if (!joinShown) joinShown = VaelSession::JoinCrewShift(join);
    if (joinShown) join->Step(Time::Unscaled());
    if (join->Failed() && !join->Reason().empty()) VaelLobby::ReportError(join->Reason());
    if (join->Failed() || (join->Ready() && !VaelSession::Loading())) join.reset();
}

void VaelCrewSession::BeginScene(const std::string& scene) {
    if (!join || !join->Ready() || scene != VaelSession::GameScene) return;
    join->Enter();
    join.reset();
}

void VaelCrewSession::HearTransfers() {
    PeerNetwork::Message message;
    while (VaelNet::Receive(VaelNet::Transfer, message)) {
        if (message.bytes.empty() || !VaelLobby::IsMember(message.from)) continue;
        try {
            if (join && message.from == join->host)
                join->Hear(message.bytes, Time::Unscaled());
            else if (VaelLobby::IsHost())
                HearGuest(message.from, message.bytes);
            else if (VaelCrew::Joined() && message.from == VaelCrew::HostId())
                HearGround(message.bytes);
        } catch (const InvalidData&) {
            VaelNet::Close(message.from);
        }
    }
}

void VaelCrewSession::HearGuest(uint64_t guest, std::span<const uint8_t> message) {
    Reader reader(message);
    auto word = CrewJoin::Word(reader.Byte());
    if (word == CrewJoin::Word::Request) Offer(guest);
    if (word != CrewJoin::Word::Wanted || !bound) return;
    std::vector<int32_t> chunks;
    reader.List(chunks, MostAsked, "Wanted ground");
    std::set<int>& known = asked[VaelNet::LineTo(guest)];
    for (int32_t chunk : chunks) {
        if (known.size() < MostAsked && !known.contains(chunk)) Run(SendGround(guest, chunk));
    }
}

Routine VaelCrewSession::SendGround(uint64_t guest, int chunk) {
    uint64_t line = VaelNet::LineTo(guest);
    asked[line].insert(chunk);
    Finally done([this, line, chunk] { asked[line].erase(chunk); });
    CrewGround::Packed packed;
    try {
        auto packing = CrewWorldCopy::PackChunk(*bound, chunk);
        co_await Until{[packing] { return packing.Done(); }};
        packed = packing.Result();
    } catch (const std::exception& error) { // the chunk then counts as untouched for the guest
        LogErrorOnce(Format("Cleaned ground can't be sent: {}", error.what()));
    }
    co_await Until{[guest] { return VaelNet::PendingReliable(guest) <= MostPending; }};
    if (VaelNet::LineTo(guest) != line) co_return; // once reconnected, the guest asks again
    Writer writer;
    writer(uint8_t(CrewJoin::Word::Ground), int32_t(chunk));
    writer.Bytes(packed);
    VaelNet::Send(guest, writer.Take(), VaelNet::Transfer, true);
    // The chunk stays in `asked` until it has probably arrived, so that it isn't sent twice when the guest
    // asks again on a slow connection. It leaves once few bytes are waiting, or once `asked` is more than
    // half full.
    co_await Until{[this, guest, line] {
        return VaelNet::PendingReliable(guest) <= FewPending || asked[line].size() > MostAsked / 2;
    }};
}

/// Whether all members have arrived in the shared world. Until then, the newcomers need the host's connection
/// more than anybody needs distant ground.
bool VaelCrewSession::AllAreHere() const {
    auto here = [&](const VaelLobby::Member& member) {
        auto found = crewmates.find(member.id);
        return member.local || (found != crewmates.end() && found->second && found->second->OnCrewVael());
    };
    return bound && std::ranges::all_of(VaelLobby::Members(), here);
}

void VaelCrewSession::AskForGround() {
    auto copy = CrewWorldCopy::Current();
    uint64_t line = VaelNet::LineTo(VaelCrew::HostId());
    if (!copy || line == 0) return;
    std::vector<int32_t> wanted = copy->ground->Ask(Time::Unscaled(), line, AllAreHere());
    if (wanted.empty()) return;
    Writer writer;
    writer(uint8_t(CrewJoin::Word::Wanted));
    writer.List(wanted, MostAsked, "Wanted ground");
    VaelNet::Send(VaelCrew::HostId(), writer.Take(), VaelNet::Transfer, true);
}

void VaelCrewSession::HearGround(std::span<const uint8_t> message) {
    auto copy = CrewWorldCopy::Current();
    Reader reader(message);
    if (!copy || CrewJoin::Word(reader.Byte()) != CrewJoin::Word::Ground) return;
    int32_t chunk = 0;
    reader(chunk);
    auto packed = message.subspan(1 + sizeof chunk);
    copy->ground->Arrive(chunk, {packed.begin(), packed.end()});
}

void VaelCrewSession::Offer(uint64_t guest) {
    if (sending.contains(guest) || Time::Unscaled() < sent[guest]) return;
    if (bound) {
        bound->crew.Welcome({guest});
        sending.insert(guest);
        Run(SendWorld(guest));
        return;
    }
    uint8_t unavailable[] = {uint8_t(CrewJoin::Word::Unavailable)};
    VaelNet::Send(guest, unavailable, VaelNet::Transfer, true);
}

Routine VaelCrewSession::SendWorld(uint64_t guest) {
    Finally done([this, guest] {
        sending.erase(guest);
        sent[guest] = Time::Unscaled() + CopyEvery;
    });
    uint64_t line = VaelNet::LineTo(guest);
    bool hasSigned = bound->places.HasSignedContract(PlayerId(VaelCrew::PlayerId(guest)));
    auto packing = CrewWorldCopy::Pack(*bound);
    co_await Until{[packing] { return packing.Done(); }};
    const std::vector<uint8_t>& packed = packing.Result();
    if (VaelNet::LineTo(guest) != line) co_return;
    Writer offer;
    offer.Byte(uint8_t(CrewJoin::Word::Offer));
    offer(CrewJoin::Offer{hasSigned, IdBlockFor(guest), int32_t(packed.size())});
    VaelNet::Send(guest, offer.Take(), VaelNet::Transfer, true);
    // The pieces go as fast as the connection takes them. Messages on other channels overtake them.
    for (size_t at = 0; at < packed.size(); at += CrewJoin::PieceBytes) {
        co_await Until{[guest] { return VaelNet::PendingReliable(guest) <= MostPending; }};
        if (VaelNet::LineTo(guest) != line) co_return; // once reconnected, the guest asks again
        std::vector<uint8_t> piece{uint8_t(CrewJoin::Word::Piece)};
        auto from = packed.begin() + ptrdiff_t(at);
        piece.insert(piece.end(), from, from + ptrdiff_t(std::min(CrewJoin::PieceBytes, packed.size() - at)));
        VaelNet::Send(guest, piece, VaelNet::Transfer, true);
    }
}

// Gives each guest a block of ids for new records, so that no two computers give out the same id.
int32_t VaelCrewSession::IdBlockFor(uint64_t guest) {
    std::erase_if(idBlocks, [](auto& entry) { return !VaelLobby::IsMember(entry.first); });
    int32_t block = VaelCrew::IdBlock(guest);
    auto taken = [&](int32_t first) {
        return std::ranges::any_of(
            idBlocks, [&](auto& entry) { return entry.second == first && entry.first != guest; });
    };
    while (taken(block))
        block = block / VaelCrew::IdBlockSize % VaelCrew::IdBlocks * VaelCrew::IdBlockSize +
                VaelCrew::IdBlockSize;
    return idBlocks[guest] = block;
}

// When the host is gone, doesn't answer, or refuses what a guest did

// Ends a guest's world when the host is gone, even if no message can say so, as after a power cut.
void VaelCrewSession::WatchHost() {
    double now = Time::Unscaled();
    hostSeen += std::max(0.0f, Time::UnscaledDelta() - 1); // nothing arrives while the game is suspended
    bool there = VaelLobby::InLobby() && VaelLobby::HostId() == VaelCrew::HostId();
    if (!VaelCrew::Joined() || VaelSession::Loading() || (there && VaelNet::Connected(VaelCrew::HostId())))
        hostSeen = now;
    // The host's closing film ends before the guests' does: let them see the rest.
    if (!VaelCrew::Joined() || VaelSession::Loading() || VaelEnding::Playing()) return;
    if (there && now - hostSeen < HostLostSeconds) return TellOfQuietHost();
    Bind(nullptr);
    std::string why = VaelLobby::InLobby() ? std::string() : VaelLobby::Status();
    if (why.empty())
        why = there ? VaelLoc::T("No answer from the host")
                    : VaelLoc::T("The host left: their Vael goes with them.");
    if (VaelSession::InGame())
        VaelSession::ReturnToMenu(std::move(why));
    else
        VaelCrew::Leave();
}

void VaelCrewSession::TellOfRefusal(uint32_t) {
    auto* prompts = walker ? walker->Object().Get<Prompts>() : nullptr;
    if (prompts)
        prompts->Notice(VaelLoc::T("It didn't work. Perhaps a crewmate was quicker."), RefusalSeconds);
}

void VaelCrewSession::TellOfQuietHost() {
    auto host = crewmates.find(VaelCrew::HostId());
    // Once the host's astronaut has disappeared, the time without a connection counts.
    double quiet = host != crewmates.end() && host->second ? Time::Now() - host->second->LastHeard()
                                                           : Time::Unscaled() - hostSeen;
    auto* prompts = walker ? walker->Object().Get<Prompts>() : nullptr;
    if (quiet < HostQuietSeconds || !prompts || Time::Unscaled() < nextQuietNotice) return;
    nextQuietNotice = Time::Unscaled() + HostQuietSeconds;
    prompts->Notice(VaelLoc::T("No answer from the host"), float(HostQuietSeconds));
}

// The crew's clock, and the time of day

void VaelCrewSession::StepClock() {
    if (!bound) return;
    double now = Time::Unscaled();
    if (VaelCrew::Joined() && hostClock.Asks(VaelSharedClock::Local())) {
        Writer ping;
        ping(Ping, VaelSharedClock::Local());
        VaelNet::Send(VaelCrew::HostId(), ping.Take(), VaelNet::Poses, false);
    }
    if (VaelLobby::IsHost() && now >= nextSky) {
        nextSky = now + SkyEvery;
        for (auto [id, line] : connected) TellSky(id);
    }
}

void VaelCrewSession::TellSky(uint64_t guest) {
    Writer sky;
    sky(Sky);
    VaelSolarSystem::WriteCrewClock(sky);
    VaelNet::Send(guest, sky.Take(), VaelNet::Poses, false);
}

void VaelCrewSession::HearClock(uint64_t from, std::span<const uint8_t> message) {
    bool fromHost = VaelCrew::Joined() && from == VaelCrew::HostId();
    try {
        Reader reader(message);
        uint8_t kind = reader.Byte();
        if (kind == Ping && VaelLobby::IsHost()) {
            Writer pong;
            pong(Pong, reader.Double(), VaelSharedClock::Local());
            VaelNet::Send(from, pong.Take(), VaelNet::Poses, false);
            TellSky(from); // otherwise newcomers would see a wrong time of day for some seconds
        } else if (kind == Pong && fromHost) {
            double sent = reader.Double(), host = reader.Double();
            hostClock.Hear(sent, host, VaelSharedClock::Local());
            if (auto offset = hostClock.Offset()) VaelSharedClock::Measured(*offset);
        } else if (kind == Sky && fromHost) {
            VaelSolarSystem::ApplyCrewClock(reader);
        }
    } catch (const InvalidData&) { // the next message comes soon
    }
}

// Crewmates' poses, and crewmates who have gone

void VaelCrewSession::HearPoses() {
    PeerNetwork::Message message;
    while (VaelNet::Receive(VaelNet::Poses, message)) {
        if (!bound || message.bytes.empty() || !VaelLobby::IsMember(message.from)) continue;
        if (message.bytes[0] != CrewPose::Kind) {
            HearClock(message.from, message.bytes);
            continue;
        }
        CrewPose pose;
        try {
            Reader reader(message.bytes);
            reader(pose);
        } catch (const InvalidData&) {
            continue; // the next pose comes soon
        }
        Ref<VaelRemotePlayer>& crewmate = crewmates[message.from];
        if (!crewmate) crewmate = VaelRemotePlayer::Spawn(*bound, message.from);
        crewmate->Receive(pose, message.sent);
        if (!VaelLobby::IsHost() || !crewmate->OnCrewVael()) continue;
        PlayerId player = VaelCrew::PlayerId(message.from);
        bound->places.Remember(player, pose.position);
        bound->scores.NoteCrewScore({player, double(pose.kilograms), double(pose.metres), pose.sections});
    }
}

void VaelCrewSession::SendPose() {
    auto* visual = walker->Object().Get<VaelPlayerVisual>();
    if (!visual || !walker->world) return;
    nextPose = Time::Unscaled() + PoseEvery;
    Writer writer;
    try {
        writer(PoseOf(*walker, *visual, *walker->world, bound));
    } catch (const InvalidData&) {
        LogErrorOnce("Crewmates aren't told where this player is: nobody is so far from the moon, or moves "
                     "faster than 1000 m/s.");
        return;
    }
    std::vector<uint8_t> bytes = writer.Take();
    for (const VaelLobby::Member& member : VaelLobby::Members()) {
        if (!member.local) VaelNet::Send(member.id, bytes, VaelNet::Poses, false);
    }
}

void VaelCrewSession::DropMissing() {
    std::erase_if(crewmates, [&](auto& entry) {
        auto& [id, crewmate] = entry;
        if (crewmate && VaelLobby::IsMember(id) && Time::Now() - crewmate->LastHeard() <= SilentSeconds)
            return false;
        if (crewmate) crewmate->Object().Destroy();
        FreeThingsOf(id);
        return true;
    });
}

/// For a crewmate who has gone: lets others take the capsules that they held, and has the world saved soon.
/// Does nothing on guests' computers.
void VaelCrewSession::FreeThingsOf(uint64_t crewmate) {
    if (!bound || !bound->crew.IsHost()) return;
    PlayerId player(VaelCrew::PlayerId(crewmate));
    if (auto* fleet = bound->Object().Get<VaelFleet>()) fleet->SetDownCargoOf(player);
    bound->capsules.ReleaseAllOf(player);
    bound->progress.SaveWithin(SaveAfterLeaving);
}

void VaelCrewSession::ClearCrewmates() {
    for (auto& [id, crewmate] : crewmates) {
        if (crewmate) crewmate->Object().Destroy();
    }
    crewmates.clear();
}
