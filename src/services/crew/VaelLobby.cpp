#include "services/crew/VaelLobby.h"
#include "engine/core/Application.h"
#include "engine/core/Hash.h"
#include "engine/core/Time.h"
#include "engine/core/Unicode.h"
#include "engine/platform/Platform.h"
#include "engine/text/TextLayout.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/link/CrewLink.h"
#include "services/session/VaelBuildInfo.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

using Reason = CrewNews::Reason;

constexpr double LongestWait = 10; // seconds to wait for the service's answer
constexpr double ReturnEvery = 2;
constexpr double LongestReturn = 30; // seconds without the host after which a guest stops trying to return
constexpr size_t LongestCrewName = 40, LongestVersion = 40;
constexpr std::string_view OwnCrew = "'s crew"; // sent after the founder's name

/// What the awaited answer is about. `Return` is a request that the player didn't make: it restores a player
/// or crew that the service had forgotten.
enum class Awaited : uint8_t { Nothing, Creation, Joining, Return, Search };

struct State {
    std::string code, crewName, status, look;
    std::string wanted; ///< the code with which the player last asked to join a crew
    std::vector<VaelLobby::Member> members;
    std::map<uint64_t, std::string> names; ///< also of crewmates who have left
    std::vector<VaelLobby::Listing> listings;
    std::map<uint64_t, std::string> listedCodes;
    VaelLobby::Privacy privacy = VaelLobby::Privacy::CodeOnly;
    bool shiftStarted = false, statusIsError = false;
    Awaited awaited = Awaited::Nothing;
    double askedAt = 0, returnAt = 0, hostSeen = 0; ///< real time
    int capacity = VaelLobby::MaxCrew;
    CrewLink* heard = nullptr;
    Event<> changed, shiftBegins;
};
State& Get() {
    static State state;
    return state;
}

void SetStatus(std::string_view text, bool error = false) {
    Get().status = text;
    Get().statusIsError = error;
    Get().changed();
}

std::string Fact(const CrewFacts& facts, const char* name) {
    auto found = facts.find(name);
    return found == facts.end() ? std::string() : found->second;
}

/// Returns the name on one line, shortened and with its tags escaped, so that other texts can include it.
std::string NameIn(const CrewFacts& facts, size_t longest) {
    std::string name = Fact(facts, "name");
    std::erase_if(name, [](char c) { return uint8_t(c) < ' '; });
    return EscapeTags(CutUtf16(Trim(name), longest));
}

/// The crew is named after its founder, in each player's own language.
std::string CrewNameIn(const CrewFacts& facts) {
    std::string name = NameIn(facts, LongestCrewName);
    if (!name.ends_with(OwnCrew)) return name;
    name.resize(name.size() - OwnCrew.size());
    return VaelLoc::F("{0}'s crew", name);
}

void Await(Awaited what) {
    Get().awaited = what;
    Get().askedAt = Time::Real();
}

CrewFacts OwnFacts(bool ready) {
    return {{"name", VaelOnline::PersonaName()}, {"look", Get().look}, {"ready", ready ? "1" : "0"}};
}

void Take(const CrewNews& news) {
    State& state = Get();
    state.code = news.crew.code;
    state.crewName = CrewNameIn(news.crew.facts);
    state.shiftStarted = Fact(news.crew.facts, "state") == "shift";
    std::string privacy = Fact(news.crew.facts, "privacy");
    state.privacy = privacy == "1"   ? VaelLobby::Privacy::Public
                    : privacy == "2" ? VaelLobby::Privacy::Closed
                                     : VaelLobby::Privacy::CodeOnly;
    state.members.clear();
    for (const CrewNews::Member& row : news.members) {
        VaelLobby::Member& member = state.members.emplace_back();
        member.id = PeerNetwork::IdOf(row.key);
        member.local = member.id == VaelOnline::NetId();
        member.host = state.members.size() == 1;
        member.look = Fact(row.facts, "look");
        member.ready = member.host || Fact(row.facts, "ready") == "1";
        member.name =
            member.local ? EscapeTags(VaelOnline::PersonaName()) : NameIn(row.facts, VaelOnline::LongestName);
        if (!member.name.empty()) state.names[member.id] = member.name;
        if (member.name.empty()) member.name = VaelLoc::T("Crewmate");
    }
}

void ForgetCrew() {
    State& state = Get();
    state.code.clear();
    state.crewName.clear();
    state.members.clear();
    state.shiftStarted = false;
    VaelOnline::Link()->Ask({.what = CrewAsk::What::Leave});
}

// Whether the crew plays this version of the game. If not, leaves the crew, because different versions can't
// understand each other's messages.
bool Fits(const CrewNews& news) {
    std::string version = Fact(news.crew.facts, "version"), own = VaelBuildInfo::Label();
    if (version == own) return true;
    if (version.empty()) version = VaelLoc::T("unknown");
    ForgetCrew();
    SetStatus(VaelLoc::F("That crew plays version {0}. You have {1}. Update the game to play together.",
                         EscapeTags(CutUtf16(version, LongestVersion)), own),
              true);
    return false;
}

CrewFacts FactsOfOwnCrew(bool onShift) {
    return {{"version", VaelBuildInfo::Label()},
            {"name", VaelOnline::PersonaName().append(OwnCrew)},
            {"privacy", std::to_string(int(Get().privacy))},
            {"state", onShift ? "shift" : "lobby"}};
}

void AskToReturn() {
    const State& state = Get();
    CrewAsk ask{.what = CrewAsk::What::Join, .code = state.code, .own = OwnFacts(VaelLobby::LocalReady())};
    if (VaelLobby::IsHost()) {
        ask.what = CrewAsk::What::Create;
        ask.capacity = state.capacity;
        ask.openTo = uint8_t(state.privacy);
        ask.crew = FactsOfOwnCrew(state.shiftStarted);
        for (const VaelLobby::Member& member : state.members) ask.known.push_back(member.id);
    }
    Get().awaited = Awaited::Return;
    Get().returnAt = Time::Real() + LongestWait;
    VaelOnline::Link()->Ask(std::move(ask));
}

/// Call this when no answer will come. The request may still be carried out, so this also undoes it.
void GiveUp() {
    if (Get().awaited != Awaited::Search) ForgetCrew();
    Awaited was = std::exchange(Get().awaited, Awaited::Nothing);
    SetStatus(was == Awaited::Search     ? VaelLoc::T("The crew search did not answer. Try again.")
              : was == Awaited::Creation ? VaelLoc::T("Could not create a crew.")
                                         : VaelLoc::T("Could not join the crew."),
              true);
}

std::string NameOf(uint64_t id) {
    if (id != 0 && id == VaelOnline::NetId()) return EscapeTags(VaelOnline::PersonaName());
    auto known = Get().names.find(id);
    return known == Get().names.end() ? std::string() : known->second;
}

void HearCrew(const CrewNews& news) {
    State& state = Get();
    Awaited was = state.awaited;
    bool comes = was == Awaited::Creation || was == Awaited::Joining || was == Awaited::Return;
    // The service still has the player in a crew from an earlier run of the game, or in one that they have
    // left.
    if (!comes && !VaelLobby::InLobby()) return ForgetCrew();
    if (comes) state.awaited = Awaited::Nothing;
    if (!Fits(news)) return;
    bool onShift = state.shiftStarted;
    Take(news);
    if (was == Awaited::Creation)
        SetStatus(VaelLoc::F("Crew created. Share the code {0} with friends.", state.code));
    else if (was == Awaited::Joining)
        SetStatus(VaelLoc::F("Joined {0}.", state.crewName));
    else
        state.changed();
    if (state.shiftStarted && !onShift && !VaelLobby::IsHost()) VaelLobby::EnterShift();
}

void HearFound(const CrewNews& news) {
    State& state = Get();
    if (state.awaited != Awaited::Search) return; // the player is joining or founding a crew by now
    state.awaited = Awaited::Nothing;
    state.listings.clear();
    for (const CrewNews::Crew& crew : news.found) {
        uint64_t id = HashText64(crew.code);
        std::string name = CrewNameIn(crew.facts), version = Fact(crew.facts, "version");
        state.listedCodes[id] = crew.code;
        state.listings.push_back({.id = id,
                                  .name = name.empty() ? std::string(VaelLoc::T("Crew")) : name,
                                  .version = EscapeTags(CutUtf16(version, LongestVersion)),
                                  .members = crew.members,
                                  .capacity = crew.capacity,
                                  .compatible = version == VaelBuildInfo::Label(),
                                  .onShift = Fact(crew.facts, "state") == "shift"});
    }
    size_t count = state.listings.size();
    SetStatus(count == 0
                  ? VaelLoc::T("No public games found. Start one, or join a friend with their crew code.")
              : count == 1 ? VaelLoc::F("{0} game found.", 1)
                           : VaelLoc::F("{0} games found.", count));
}

void CloseCrew() {
    Get().awaited = Awaited::Nothing;
    ForgetCrew();
    SetStatus(VaelLoc::T("The crew was closed."), true);
}

/// The service has reported that the player belongs to no crew. If the connection was lost for too long, the
/// player returns at once. If the service was restarted, the host creates the crew again, and the guests wait
/// for that.
void HearLeft() {
    State& state = Get();
    if (state.awaited == Awaited::Creation || state.awaited == Awaited::Joining)
        return GiveUp(); // the request was lost when the connection broke
    if (!VaelLobby::InLobby()) return;
    state.hostSeen = Time::Real();
    AskToReturn();
}

void HearRefusal(Reason reason) {
    State& state = Get();
    if (state.awaited == Awaited::Return) {
        // The host hasn't created the crew again yet, or too many requests have already failed because of
        // that. The shift goes on, and the request is repeated.
        bool later = reason == Reason::Missing || reason == Reason::TooOften;
        if (later && VaelOnline::Link()->Network().Connected(VaelLobby::HostId())) {
            state.returnAt = Time::Real() + ReturnEvery;
            return;
        }
        return CloseCrew();
    }
    if (std::exchange(state.awaited, Awaited::Nothing) != Awaited::Joining) return;
    SetStatus(VaelLoc::T(reason == Reason::Full      ? "That crew is full."
                         : reason == Reason::Missing ? VaelLoc::N("That crew no longer exists.")
                                                     : VaelLoc::N("Could not join the crew.")),
              true);
}

void Hear(const CrewNews& news) {
    using What = CrewNews::What;
    if (news.what == What::Crew) return HearCrew(news);
    if (news.what == What::Left) return HearLeft();
    if (news.what == What::Found) return HearFound(news);
    if (news.what == What::Refused) return HearRefusal(news.reason);
}

/// The link, if this player may send a request now.
CrewLink* Ready(Awaited next) {
    if (!VaelOnline::Initialized()) {
        SetStatus(VaelOnline::Status(), true);
        return nullptr;
    }
    CrewLink* link = VaelOnline::Link();
    if (!link || (VaelLobby::Busy() && Get().awaited != Awaited::Search)) return nullptr;
    if (Get().heard != link) link->Told.Add(Hear);
    Get().heard = link;
    Await(next);
    return link;
}

void ChangeOwn(CrewFacts facts) {
    if (VaelLobby::InLobby())
        VaelOnline::Link()->Ask({.what = CrewAsk::What::ChangeOwn, .own = std::move(facts)});
}
void ChangeCrew(CrewFacts facts) {
    if (!VaelLobby::IsHost()) return;
    VaelOnline::Link()->Ask(
        {.what = CrewAsk::What::ChangeCrew, .openTo = uint8_t(Get().privacy), .crew = std::move(facts)});
}

} // namespace

bool VaelLobby::InLobby() { return !Get().code.empty(); }
const std::string& VaelLobby::Code() { return Get().code; }
const std::string& VaelLobby::CrewName() { return Get().crewName; }
uint64_t VaelLobby::HostId() { return Get().members.empty() ? 0 : Get().members[0].id; }
bool VaelLobby::IsHost() { return InLobby() && HostId() == VaelOnline::NetId(); }
bool VaelLobby::ShiftStarted() { return Get().shiftStarted; }
VaelLobby::Privacy VaelLobby::CurrentPrivacy() { return Get().privacy; }
std::span<const VaelLobby::Member> VaelLobby::Members() { return Get().members; }
bool VaelLobby::IsMember(uint64_t id) {
    return std::ranges::find(Members(), id, &Member::id) != Members().end();
}
int VaelLobby::LocalMemberIndex() {
    auto own = std::ranges::find(Members(), true, &Member::local);
    return own == Members().end() ? 0 : int(own - Members().begin());
}
bool VaelLobby::AllReady() {
    return std::ranges::all_of(Members(), [](const Member& member) { return member.ready || member.host; });
}
bool VaelLobby::LocalReady() {
    return std::ranges::any_of(Members(), [](const Member& member) { return member.local && member.ready; });
}
std::string VaelLobby::PlayerName(uint64_t id) {
    std::string name = NameOf(id);
    return name.empty() ? std::string(VaelLoc::T("Crewmate")) : name;
}
std::string VaelLobby::PlayerName(PlayerId player) {
    if (player == VaelCrew::LocalPlayerId()) return std::string(VaelLoc::T("You"));
    std::string name = KnownName(player);
    return name.empty() ? std::string(VaelLoc::T("A crewmate")) : name;
}
std::string VaelLobby::KnownName(PlayerId player) { return NameOf(VaelCrew::NetIdOf(player)); }

void VaelLobby::Create(Privacy privacy, int capacity) {
    CrewLink* link = Ready(Awaited::Creation);
    if (!link) return;
    if (InLobby()) ForgetCrew();
    if (!VaelOnline::ServeHouse()) {
        Get().awaited = Awaited::Nothing;
        return SetStatus(VaelLoc::T("Online play is unavailable."), true);
    }
    Get().privacy = privacy;
    Get().capacity = capacity;
    SetStatus(VaelLoc::T("Creating your crew..."));
    link->Ask({.what = CrewAsk::What::Create,
               .capacity = capacity,
               .openTo = uint8_t(privacy),
               .crew = FactsOfOwnCrew(VaelSession::InGame()),
               .own = OwnFacts(true)});
}

void VaelLobby::Join(std::string_view text) {
    std::string code = ToUpper(Trim(text));
    if (VaelOnline::Initialized() && (code.empty() || code == Code())) return;
    // A game at home looks for a mistyped code for some seconds. The right one needn't wait for that. But
    // once a service has been asked, the player may already belong to the first crew.
    if (Get().awaited == Awaited::Joining && VaelOnline::Link()->Searching() && code != Get().wanted)
        Get().awaited = Awaited::Nothing;
    CrewLink* link = Ready(Awaited::Joining);
    if (!link) return;
    Get().wanted = code;
    if (InLobby()) ForgetCrew();
    SetStatus(VaelLoc::T("Joining crew..."));
    CrewAsk ask{.what = CrewAsk::What::Join, .code = code, .own = OwnFacts(false)};
    if (VaelOnline::InHouse())
        link->FindService(std::move(ask));
    else
        link->Ask(std::move(ask));
}

void VaelLobby::Join(uint64_t listing) {
    auto found = Get().listedCodes.find(listing);
    if (found != Get().listedCodes.end()) Join(std::string_view(found->second));
}

void VaelLobby::Leave() {
    if (!InLobby() && !Busy()) return;
    Get().awaited = Awaited::Nothing;
    ForgetCrew();
    SetStatus("");
}

void VaelLobby::Step() {
    State& state = Get();
    double now = Time::Real();
    state.askedAt += std::max(0.0f, Time::UnscaledDelta() - 0.5f); // nothing is received during a long frame
    if (state.awaited == Awaited::Return) {
        if (IsHost() || VaelOnline::Link()->Network().Connected(HostId())) state.hostSeen = now;
        if (now - state.hostSeen > LongestReturn) {
            CloseCrew();
        } else if (now >= state.returnAt && VaelOnline::Link()->SignedIn()) {
            AskToReturn();
        }
    } else if (Busy() && now - state.askedAt > LongestWait) {
        GiveUp();
    }
}

void VaelLobby::SetReady(bool ready) { ChangeOwn({{"ready", ready ? "1" : "0"}}); }
void VaelLobby::ShareName() { ChangeOwn({{"name", VaelOnline::PersonaName()}}); }
void VaelLobby::ShareLook(std::string_view look) {
    Get().look = look;
    ChangeOwn({{"look", Get().look}});
}

void VaelLobby::SetPrivacy(Privacy privacy) {
    if (!IsHost()) return;
    Get().privacy = privacy;
    ChangeCrew({{"privacy", std::to_string(int(privacy))}});
    Get().changed();
}

void VaelLobby::StartShift() {
    if (!IsHost()) return;
    Get().shiftStarted = true;
    ChangeCrew({{"state", "shift"}});
    VaelSession::StartShift();
}

void VaelLobby::EnterShift() {
    if (IsHost()) return VaelSession::StartShift();
    ShiftBegins()();
}

void VaelLobby::InviteFriends() {
    if (!VaelOnline::Initialized()) return SetStatus(VaelOnline::Status(), true);
    if (!InLobby()) return Create(Privacy::CodeOnly, MaxCrew);
    Platform::SetClipboard(VaelLoc::F("Join my {0} crew! Code: {1}", Application::Facts().product, Code()));
    SetStatus(VaelLoc::F("Crew code {0} copied. Send it to your friends.", Code()));
}

void VaelLobby::Search() {
    CrewLink* link = Ready(Awaited::Search);
    if (!link) return;
    Get().listings.clear();
    SetStatus(VaelLoc::T("Looking for crews..."));
    if (VaelOnline::InHouse())
        link->FindOpenCrews();
    else
        link->Ask({.what = CrewAsk::What::Search});
}

std::span<const VaelLobby::Listing> VaelLobby::Listings() { return Get().listings; }
bool VaelLobby::Busy() { return Get().awaited != Awaited::Nothing && Get().awaited != Awaited::Return; }
bool VaelLobby::Searching() { return Get().awaited == Awaited::Search; }
void VaelLobby::ReportError(std::string_view text) { SetStatus(text, true); }
const std::string& VaelLobby::Status() { return Get().status; }
bool VaelLobby::StatusIsError() { return Get().statusIsError; }
void VaelLobby::ForgetError() {
    if (StatusIsError()) SetStatus("");
}
Event<>& VaelLobby::Changed() { return Get().changed; }
Event<>& VaelLobby::ShiftBegins() { return Get().shiftBegins; }
void VaelLobby::ResetState() { Get() = {}; }
