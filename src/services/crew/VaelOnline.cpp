#include "services/crew/VaelOnline.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/core/Unicode.h"
#include "engine/scene/Frame.h"
#include "engine/tasks/Task.h"
#include "services/crew/Machine.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/link/CrewLink.h"
#include "services/crew/service/CrewService.h"
#include "services/text/VaelLoc.h"

#include <atomic>
#include <random>
#include <unistd.h>

namespace {

constexpr const char *NameKey = "Tarvik.PlayerName", *ServiceKey = "Vael.OnlineService";
constexpr double LookAgain = 15;       // seconds between searches for the service's address
constexpr double LongestGoodbye = 500; // milliseconds for which `SpeakOut` waits at most

constinit PerMachine<std::atomic<uint64_t>> netId;

/// The service for the home network, while this computer provides it.
struct OwnService {
    std::unique_ptr<UdpSocket> socket;
    std::unique_ptr<CrewService> service;
};

struct State {
    std::unique_ptr<UdpSocket> socket;
    std::unique_ptr<CrewLink> link;
    OwnService own;
    Task<std::optional<NetAddress>> looking; ///< the search for the service's address
    double lookAt = 0;                       ///< when to look again; real time
    std::string servicePlace, serviceKey;
    std::string joins;       ///< the code of the crew to join once signed in
    std::string_view status; ///< in English
};
State& Get() {
    static State state;
    return state;
}

/// Returns the device's key pair, whose secret half proves who this player is. A missing key is made; a
/// damaged one is never replaced. A guest needs no disk, so a full or read-only one keeps nobody from playing
/// with friends: the new key is then good for this run of the game only.
KeyPair OwnKey() {
    std::string path = Application::Facts().dataFolder + "/device.key";
    SealKey secret;
    if (files::Exists(path)) {
        auto bytes = files::Read(path);
        if (bytes.size() != secret.size())
            throw InvalidData(path +
                              " is damaged. Put back a copy, or delete it: then crewmates take you for "
                              "somebody else, also in worlds where things are yours.");
        std::copy(bytes.begin(), bytes.end(), secret.begin());
        return KeyPair::Of(secret);
    }
    KeyPair made = KeyPair::Make();
    try {
        files::CreateFolder(Application::Facts().dataFolder);
        files::WriteSecret(path, made.secret);
    } catch (const FileError& error) {
        LogWarning("Next time, crews will take you for somebody else: {}", error.what());
    }
    return made;
}

std::optional<SealKey> ReadKey(std::string_view hex) {
    SealKey key;
    if (hex.size() != 2 * key.size()) return std::nullopt;
    for (size_t i = 0; i < hex.size(); i++) {
        size_t digit = std::string_view("0123456789abcdef").find(hex[i]);
        if (digit == std::string_view::npos) return std::nullopt;
        key[i / 2] = uint8_t(key[i / 2] << 4 | digit);
    }
    return key;
}

/// Looks up the service's address, and does so again while the service doesn't answer: a home connection may
/// get a new address every night.
void LookForService(double now) {
    State& state = Get();
    if (state.servicePlace.empty() || state.link->SignedIn()) return;
    if (state.looking) {
        if (!state.looking.Done()) return;
        auto address = state.looking.Failed() ? std::nullopt : state.looking.Result();
        auto key = ReadKey(state.serviceKey);
        state.looking.Reset();
        state.lookAt = now + LookAgain;
        if (address && key) {
            state.status = {};
            return state.link->UseService(*key, *address);
        }
        state.status = VaelLoc::N("Could not connect to online services. Retrying...");
    }
    if (now >= state.lookAt)
        state.looking =
            RunTask([place = state.servicePlace] { return NetAddress::Find(place, CrewService::Port); });
}

void Step() {
    State& state = Get();
    double now = Time::Real();
    if (state.own.service) state.own.service->Step(now);
    if (!state.link) return;
    LookForService(now);
    state.link->Step(now);
    VaelLobby::Step();
    bool ready = VaelOnline::InHouse() || state.link->SignedIn();
    // In a crew, the net id stays the same while the connection is lost: it identifies the player's things in
    // shared worlds.
    if (ready || !VaelLobby::InLobby()) VaelOnline::SetNetId(ready ? state.link->Network().OwnId() : 0);
    if (ready && !state.joins.empty()) VaelLobby::Join(std::exchange(state.joins, {}));
}

/// Waits until everything that was sent has arrived, but at most half a second.
void SpeakOut() {
    const State& state = Get();
    for (Stopwatch spent; spent.Milliseconds() < LongestGoodbye; usleep(2000)) {
        Step();
        bool heard = state.link->Network().Waiting() == 0;
        if (heard && (!state.own.service || state.own.service->Idle())) return;
    }
}

/// Call this when the program ends. Otherwise the crew would wait for the player as if the connection were
/// lost.
void SayGoodbye() {
    if (!Get().link) return;
    if (VaelLobby::InLobby()) SpeakOut();
    VaelLobby::Leave();
    SpeakOut();
}

} // namespace

uint64_t VaelOnline::NetId() { return *netId; }
void VaelOnline::SetNetId(uint64_t id) { *netId = id; }
CrewLink* VaelOnline::Link() { return Get().link.get(); }
bool VaelOnline::InHouse() { return Get().link && Get().servicePlace.empty(); }

std::string VaelOnline::Status() {
    if (Initialized()) return {};
    if (!Get().status.empty()) return std::string(VaelLoc::T(Get().status));
    return std::string(
        VaelLoc::T(Get().link ? "Signing in..." : VaelLoc::N("Not connected to online services yet.")));
}

std::string VaelOnline::PersonaName() {
    std::string name = Preferences::GetText(NameKey, "");
    if (!IsBlank(name)) return name;
    std::random_device dice;
    name = Format("Sweeper{}", std::uniform_int_distribution(1000, 9998)(dice));
    Preferences::SetText(NameKey, name);
    Preferences::Save();
    return name;
}

void VaelOnline::Rename(std::string_view name) {
    std::string text(CutUtf16(Trim(name), LongestName));
    if (text.empty()) return;
    Preferences::SetText(NameKey, text);
    Preferences::Save();
    VaelLobby::ShareName();
}

void VaelOnline::GoOnline() {
    State& state = Get();
    if (state.link) return;
    try {
        state.socket = std::make_unique<UdpSocket>();
        state.link = std::make_unique<CrewLink>(OwnKey(), *state.socket, state.socket->Port());
    } catch (const std::exception& error) {
        LogWarning("Playing alone: {}", error.what());
        state.status = dynamic_cast<const InvalidData*>(&error)
                           ? VaelLoc::N("Online play is unavailable: the file device.key is damaged.")
                           : VaelLoc::N("Online play is unavailable.");
        return;
    }
    // The text is "host:port key". The service's key ensures that nobody else can pretend to be it.
    const std::string* given = Application::Argument("--service");
    std::string service(Trim(given ? *given : Preferences::GetText(ServiceKey, "")));
    size_t blank = service.find_first_of(" \n"); // a mail program may have wrapped the line
    state.servicePlace = service.substr(0, blank);
    if (blank != service.npos)
        state.serviceKey = Trim(std::string_view(service).substr(blank));
    else if (const std::string* next = Application::Argument(service))
        state.serviceKey = *next; // the player has left out the quotation marks
    if (const std::string* name = Application::Argument("--name")) Rename(*name);
    if (const std::string* code = Application::Argument("--join")) state.joins = *code;
    Frame::Hook(FrameStep::Events, Step);
    static EventToken quits;
    Application::QuittingNow().Remove(quits);
    quits = Application::QuittingNow().Add(SayGoodbye);
}

bool VaelOnline::ServeHouse() {
    State& state = Get();
    if (!InHouse()) return true;
    for (int i = 0; i < CrewService::Ports && !state.own.service; i++) {
        try {
            state.own.socket = std::make_unique<UdpSocket>(uint16_t(CrewService::Port + i));
            state.own.service = std::make_unique<CrewService>(KeyPair::Make(), *state.own.socket);
            state.own.service->BelongTo(state.link->Network().OwnId());
        } catch (const std::exception&) { // the port is taken, usually by another game on this computer
        }
    }
    if (!state.own.service) {
        LogWarning("No port is free for playing on this network.");
        return false;
    }
    state.link->UseService(state.own.service->PublicKey(), {0x7f000001, state.own.socket->Port()});
    return true;
}

void VaelOnline::ResetState() {
    Get().link.reset();
    Get().own.service.reset();
    Get() = {};
    SetNetId(0);
}
