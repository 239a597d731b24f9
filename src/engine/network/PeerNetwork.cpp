#include "engine/network/PeerNetwork.h"
#include "engine/core/Hash.h"
#include "engine/core/Log.h"
#include "engine/network/EnetSockets.h"
#include "engine/network/Handshake.h"
#include "engine/network/LineFeed.h"
#include "engine/network/SealedSession.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <deque>
#include <map>
#include <stdexcept>
#include <utility>

namespace engine {
namespace {

using Bytes = std::vector<uint8_t>;
using View = std::span<const uint8_t>;

/// The first byte of a datagram. `SealedSession` and the handshake define the other values.
enum Kind : uint8_t { ToRelay = 4, FromRelay = 5, Knock = 6 };
// A note in encrypted datagrams: the sender receives the other side's datagrams without the relay.
constexpr uint8_t HearsYou = 1;

constexpr size_t Largest = 1500; // bytes that a received datagram may have
constexpr size_t PassBytes = 8;  // bytes of `SealedSession::pass` that a relay gets, to check who is sending

// Seconds. The side that begins sends hellos until the peer answers, and again when the peer has been silent
// for `SilentFor`, with pauses from `HelloEvery` to `LongestHelloPause`. The direct route counts as working
// for `DirectFor` after the last sign of it; otherwise, all of the peer's addresses are tried every
// `TryDirectEvery`. A new connection is begun `ConnectAgain` after the last one closed, at the earliest.
constexpr double HelloEvery = 0.2, SilentFor = 3, DirectFor = 0.3, TryDirectEvery = 0.2, ConnectAgain = 1;
// Seconds without a `HearsYou` from the peer until `Quality::direct` turns false.
constexpr double DirectSeconds = 2;
constexpr double LongestHelloPause = 2;
// Bytes in the encrypted datagrams with which all addresses of a peer are tried. With longer ones, a peer
// could give somebody else's addresses and have them flooded.
constexpr size_t LongestTry = 100;
// After this many answers to hellos without other data, the peer must have closed the connection.
constexpr int GivenUp = 3;
// Seconds until a silent stranger is forgotten: after it has used its session's keys, and before that.
constexpr double StrangersStay = 30, UnprovenStay = 5;

// Computing the answer to a hello takes a quarter of a millisecond, so answers are limited.
constexpr double AnswerEvery = 0.1; // seconds between answers to one peer; in a service, to one address
// Seconds by which answers may be ahead of that pace, so that a connection which breaks repeatedly is
// restored at once.
constexpr double AnswersAhead = 0.3;
constexpr int MostAnswers = 3;  // answers in one step, to all peers together
constexpr int MostCookies = 24; // cookies accepted for each hello: each address of the peer may send one

constexpr int MostNeighbours = 64;  // strangers at one address, since anybody can make any number of keys
constexpr size_t MostGreetings = 8; // answered hellos that are kept for each peer
// Bytes that one peer's unread messages may always take, even if `longestMessage` is smaller.
constexpr size_t SmallestUnheard = 1 << 20;
constexpr size_t MostUnsent = 64 << 20; // bytes that may wait to be sent to one peer
constexpr size_t MessageCost = 64;      // bytes that each message takes in memory besides its content
// The packet library finds the place of each new packet among the waiting ones by looking at all that come
// after it. A modified game could stop this one that way. So a peer is ignored while more than `MostSearched`
// were looked at for it (which takes some 0.3 s), less `SearchedInStep` for each step since.
constexpr size_t MostSearched = 100'000'000, SearchedInStep = 100'000;

View PassOf(const SealedSession& session) { return View(session.pass).first(PassBytes); }

// A peer, with its addresses, its encrypted session and its connection.
struct Member {
    uint64_t id;
    SealKey open, shared; ///< its public key, and the secret that only it and this computer know
    uint32_t number;      ///< stands for its address in the packet library
    bool wanted = true;
    bool begins = false; ///< this side sends the hellos
    std::vector<NetAddress> addresses;
    NetAddress direct;      ///< where its datagrams come from
    NetAddress proven;      ///< a stranger's address, proved by returning a cookie that was sent there
    double wantedSince = 0; ///< when it was added, or last got another address
    double heard = -1e9, heardDirect = -1e9, hearsUs = -1e9, triedDirect = -1e9;

    // The handshake
    std::optional<KeyPair> fresh; ///< keys for the next session, while an answer is awaited
    handshake::Hello hello;
    int cookies = 0; ///< cookies accepted since `SayHello` last sent the hello
    double helloAt = -1e9;
    /// A hello that was answered. Anybody can send an old hello again: it gets the same answer, and replaces
    /// no newer session.
    struct Greeting {
        SealKey fresh; ///< the hello's fresh key
        Bytes answer;
        std::shared_ptr<SealedSession> session; ///< null once the peer has used it
        uint64_t life;
    };
    std::deque<Greeting> greetings; ///< the oldest first
    uint64_t life = 0; ///< a random number, chosen when the peer started: a new one means a restart
    std::shared_ptr<SealedSession> current;

    // The packet library's connection
    ENetPeer* line = nullptr;
    std::optional<LineFeed> feed; ///< exists while the connection does
    /// `LineFeed::Heard` of the previous connection. It may be ahead of the present, if messages waited while
    /// this computer was suspended.
    double heardUntil = 0;
    uint64_t lineNumber = 0;
    double connectAt = 0;
    int answers = 0;     ///< answers to our hellos since the connection last received data
    size_t searched = 0; ///< see `MostSearched`
};

} // namespace

struct PeerNetwork::State {
    PeerNetwork& network;
    KeyPair own;
    uint64_t ownId, life;
    Datagrams& datagrams;
    Options options;
    ENetHost* host = nullptr;
    double now = 0;

    std::map<uint64_t, std::unique_ptr<Member>> members;
    std::map<uint32_t, Member*> byNumber;
    uint32_t lastNumber = 0;
    uint64_t lastLine = 0;
    struct Slot {
        Member* member;
        std::shared_ptr<SealedSession> session; ///< null while the peer's answer is awaited
    };
    std::map<uint16_t, Slot> slots;
    uint16_t lastSlot = 0;
    uint64_t relay = 0;
    /// Decrypted datagrams for the library, each with its sender's number.
    std::deque<std::pair<uint32_t, Bytes>> arrived;
    std::array<std::deque<Message>, Channels> inbox;
    std::map<uint64_t, size_t> unheard; ///< bytes of each peer in the inbox
    handshake::Cookies cookies;
    /// When the next answer to each peer is due at the pace of `AnswerEvery`; in a service, to each address.
    std::map<uint64_t, double> answered;
    int answersNow = 0; ///< answers computed in this step
    int busyLines = 0;
    /// For `Changed`, which is raised at the end of a step, because its handlers may add or remove peers.
    std::vector<std::pair<uint64_t, bool>> notices;

    State(PeerNetwork& network, const KeyPair& own, Datagrams& datagrams, Options given)
        : network(network), own(own), ownId(IdOf(own.open)), datagrams(datagrams), options(std::move(given)) {
        SealKey random = KeyPair::Make().open;
        std::memcpy(&life, random.data(), sizeof life);
        host = enet_host_create(nullptr, size_t(options.mostPeers) + 2, Channels, 0, 0);
        if (!host) throw std::runtime_error("The packet library could not start.");
        bool used = false;
        EnetSockets sockets;
        sockets.send = [this](const ENetAddress& to, View datagram) {
            if (auto found = byNumber.find(to.host); found != byNumber.end())
                SendSealed(*found->second, datagram);
        };
        sockets.receive = [&used](ENetAddress& from, std::span<uint8_t> into) {
            used = true;
            return size_t(0);
        };
        EnetSockets::Use(host->socket, sockets);
        ENetEvent event;
        enet_host_service(host, &event, 0);
        if (!used) throw std::logic_error("The packet library bypasses the sealed lines.");
        sockets.receive = [this](ENetAddress& from, std::span<uint8_t> into) {
            return NextArrived(from, into);
        };
        EnetSockets::Use(host->socket, std::move(sockets));
        LineFeed::SetUp(*host, options.longestMessage);
        // How many connections the library allows each peer at once. A peer may have started and dropped some
        // while this computer was suspended. If many more were allowed, the answers to old ones would close
        // each new one.
        host->duplicatePeers = options.strangers ? 2 : 4;
        // Without this, a host made again within a second could get the same random numbers.
        host->randomSeed = uint32_t(life);
    }

    ~State() {
        for (auto& [id, member] : members) {
            if (member->line) enet_peer_disconnect_now(member->line, 0);
        }
        EnetSockets::Forget(host->socket);
        enet_host_destroy(host);
    }

    Member* Find(uint64_t id) {
        auto found = members.find(id);
        return found == members.end() ? nullptr : found->second.get();
    }

    Member* Make(const SealKey& open) {
        if (open == own.open || int(members.size()) >= options.mostPeers) return nullptr;
        auto shared = own.SharedWith(open);
        if (!shared) return nullptr;
        auto made = std::make_unique<Member>();
        made->id = IdOf(open);
        made->open = open;
        made->shared = *shared;
        made->number = ++lastNumber;
        made->wantedSince = now;
        Member* member = made.get();
        if (!members.try_emplace(member->id, std::move(made)).second) return nullptr;
        byNumber[member->number] = member;
        return member;
    }

    uint16_t NewSlot(Member& member, std::shared_ptr<SealedSession> session) {
        while (slots.contains(++lastSlot) || lastSlot == 0) {
        }
        slots[lastSlot] = {&member, std::move(session)};
        return lastSlot;
    }

    void End(Member& member) {
        CloseLine(member);
        byNumber.erase(member.number);
        std::erase_if(slots, [&](auto& slot) { return slot.second.member == &member; });
        members.erase(member.id);
    }

    // Datagrams

    void SendEverywhere(Member& member, View datagram) {
        if (member.direct) datagrams.Send(member.direct, datagram);
        for (NetAddress address : member.addresses) {
            if (address != member.direct) datagrams.Send(address, datagram);
        }
    }

    bool SendByRelay(Member& member, View datagram) {
        Member* by = member.id == relay ? nullptr : Find(relay);
        if (!by || !by->current || !by->direct) return false;
        Writer wrapped;
        wrapped.Byte(ToRelay);
        wrapped.UInt16(by->current->theirSlot);
        wrapped.Bytes(PassOf(*by->current));
        wrapped.UInt64(member.id);
        wrapped.Bytes(datagram);
        datagrams.Send(by->direct, wrapped.Data());
        return true;
    }

    // Sends directly to the peer as long as it confirms that this works. Otherwise, uses the relay or,
    // without one, the last known address, and now and then tries all of the peer's addresses. The peer
    // ignores duplicates.
    void SendSealed(Member& member, View plain) {
        if (!member.current) return;
        bool hears = now - member.heardDirect < DirectFor;
        Bytes datagram = member.current->Close(plain, hears ? HearsYou : 0);
        if (now - member.hearsUs < DirectFor && member.direct) return datagrams.Send(member.direct, datagram);
        bool relayed = SendByRelay(member, datagram);
        if (now - member.triedDirect < TryDirectEvery) {
            if (!relayed && member.direct) datagrams.Send(member.direct, datagram);
            if (relayed || member.direct) return;
        }
        member.triedDirect = now;
        if (datagram.size() > LongestTry) {
            if (member.direct) datagrams.Send(member.direct, datagram);
            datagram = member.current->Close({}, hears ? HearsYou : 0);
        }
        SendEverywhere(member, datagram);
    }

    void ReceiveDatagrams() {
        uint8_t buffer[Largest];
        answersNow = 0;
        std::erase_if(answered, [this](auto& one) { return one.second <= now; });
        for (int i = 0; i < 4096; i++) {
            NetAddress from;
            auto size = datagrams.Receive(from, buffer);
            if (!size) break;
            Handle({buffer, *size}, from);
        }
    }

    // `from` is empty if the datagram came by the relay.
    void Handle(View datagram, NetAddress from) {
        if (datagram.size() < SealedSession::Head) return;
        if (datagram[0] >= 'A') {
            if (options.others && from) options.others(datagram, from);
            return;
        }
        switch (datagram[0]) {
        case handshake::Hello::Kind:
            return HandleHello(datagram, from);
        case handshake::Cookie::Kind:
            return HandleCookie(datagram, from);
        case handshake::Answer::Kind:
            return HandleAnswer(datagram, from);
        case SealedSession::Kind:
            return HandleSealed(datagram, from);
        case ToRelay:
            return PassOn(datagram);
        case FromRelay:
            if (Member* by = Find(relay); by && from && from == by->direct && datagram.size() > 9)
                Handle(datagram.subspan(9), {});
            return;
        }
    }

    void PassOn(View datagram) {
        constexpr size_t Head = 1 + 2 + PassBytes + 8;
        if (!options.mayRelay || datagram.size() < Head) return;
        Reader head(datagram.subspan(1));
        auto slot = slots.find(head.UInt16());
        if (slot == slots.end() || !slot->second.session ||
            !std::ranges::equal(head.Bytes(PassBytes), PassOf(*slot->second.session)))
            return;
        uint64_t sender = slot->second.member->id;
        Member* to = Find(head.UInt64());
        if (!to || !to->direct || !options.mayRelay(sender, to->id)) return;
        Writer wrapped;
        wrapped.Byte(FromRelay);
        wrapped.UInt64(sender);
        wrapped.Bytes(datagram.subspan(Head));
        datagrams.Send(to->direct, wrapped.Data());
    }

    void HandleSealed(View datagram, NetAddress from) {
        auto slot = slots.find(SealedSession::SlotOf(datagram));
        if (slot == slots.end() || !slot->second.session) return;
        Member& member = *slot->second.member;
        std::shared_ptr<SealedSession> session = slot->second.session;
        auto opened = session->Open(datagram);
        if (!opened) return;
        auto greeting = std::ranges::find(member.greetings, session, &Member::Greeting::session);
        if (greeting != member.greetings.end()) { // the peer has our answer, so the old session can go
            if (member.current) slots.erase(member.current->ownSlot);
            member.current = std::move(greeting->session);
            // The peer has given up its older sessions. A datagram that somebody has held back mustn't bring
            // one of them back.
            for (auto older = member.greetings.begin(); older != greeting; ++older) {
                if (older->session) slots.erase(std::exchange(older->session, nullptr)->ownSlot);
            }
            NoteLife(member, greeting->life);
        }
        member.heard = now;
        // A stranger at another address must send a new hello. Otherwise it could direct everything that we
        // send at somebody else's computer.
        if (from && opened->newest && (!options.strangers || from.ip == member.proven.ip))
            member.direct = from;
        if (from) member.heardDirect = now;
        if (opened->note & HearsYou) member.hearsUs = now;
        if (opened->plain.empty()) return;
        member.answers = 0;
        arrived.emplace_back(member.number, std::move(opened->plain));
    }

    size_t NextArrived(ENetAddress& from, std::span<uint8_t> into) {
        while (!arrived.empty()) {
            auto [number, bytes] = std::move(arrived.front());
            arrived.pop_front();
            auto found = byNumber.find(number);
            if (found == byNumber.end() || bytes.size() > into.size()) continue; // it may have been removed
            Member& member = *found->second;
            if (member.searched > MostSearched ||
                !LineFeed::Harmless(*host, bytes, member.id == relay, member.searched))
                continue;
            from = {number, 1};
            std::copy(bytes.begin(), bytes.end(), into.begin());
            return bytes.size();
        }
        return 0;
    }

    // The handshake

    /// Replies by the route on which a datagram came: straight to the sender's address, or by the relay.
    void Reply(Member* member, NetAddress from, View datagram) {
        if (from)
            datagrams.Send(from, datagram);
        else if (member)
            SendByRelay(*member, datagram);
    }

    void SayHello(Member& member) {
        if (!member.fresh) {
            member.fresh = KeyPair::Make();
            member.hello = {.slot = NewSlot(member, nullptr),
                            .life = life,
                            .open = own.open,
                            .fresh = member.fresh->open};
        }
        member.helloAt = now;
        member.cookies = 0;
        member.hello.tag = member.hello.TagBy(member.shared);
        Bytes datagram = handshake::Write(member.hello);
        SendEverywhere(member, datagram);
        SendByRelay(member, datagram);
    }

    /// The member whose answer is expected in this slot, or null.
    Member* Awaiting(uint16_t at) {
        auto slot = slots.find(at);
        if (slot == slots.end() || slot->second.session) return nullptr;
        Member* member = slot->second.member;
        return member->fresh && member->hello.slot == at ? member : nullptr;
    }

    void HandleCookie(View datagram, NetAddress from) {
        auto cookie = handshake::Read<handshake::Cookie>(datagram);
        Member* member = cookie ? Awaiting(cookie->to) : nullptr;
        if (!member || cookie->fresh != member->hello.fresh || ++member->cookies > MostCookies) return;
        member->hello.cookie = cookie->cookie;
        member->hello.tag = member->hello.TagBy(member->shared);
        Reply(member, from, handshake::Write(member->hello));
    }

    bool MayAnswer(uint64_t who) {
        double& until = answered.try_emplace(who, now).first->second;
        if (answersNow >= MostAnswers || until > now + AnswersAhead) return false;
        until += AnswerEvery;
        answersNow++;
        return true;
    }

    int Neighbours(NetAddress place) const {
        return int(
            std::ranges::count_if(members, [&](auto& one) { return one.second->proven.ip == place.ip; }));
    }

    void HandleHello(View datagram, NetAddress from) {
        auto hello = handshake::Read<handshake::Hello>(datagram);
        if (!hello) return;
        uint64_t id = IdOf(hello->open);
        Member* member = Find(id);
        bool stranger = !member;
        if (stranger && !options.strangers) return;
        if (!cookies.Fits(hello->cookie, from, now))
            return Reply(member, from,
                         Write(handshake::Cookie{hello->slot, hello->fresh, cookies.For(from, now)}));
        bool moved = options.strangers && (stranger || member->proven.ip != from.ip);
        if (moved && Neighbours(from) >= MostNeighbours) return;
        if (stranger) { // even the shared secret that checks the hello takes time to compute
            if (!MayAnswer(from.ip)) return;
            member = Make(hello->open);
            if (!member) return;
            member->heard = now;
        }
        if (member->open != hello->open) return;
        if (!handshake::Equal(hello->tag, hello->TagBy(member->shared))) {
            if (stranger) End(*member);
            return;
        }
        if (moved) member->proven = from; // the cookie proves the address
        auto greeting = std::ranges::find(member->greetings, hello->fresh, &Member::Greeting::fresh);
        if (greeting == member->greetings.end()) {
            if (!stranger && !MayAnswer(options.strangers ? from.ip : id)) return;
            KeyPair fresh = KeyPair::Make();
            handshake::Answer answer{.to = hello->slot, .life = life, .fresh = fresh.open};
            answer.slot = NewSlot(*member, nullptr);
            auto secret = handshake::SecretOfOther(own, fresh, member->shared, *hello, answer);
            if (!secret) {
                slots.erase(answer.slot);
                return;
            }
            answer.tag = answer.TagBy(member->shared, *hello);
            auto session = slots[answer.slot].session =
                std::make_shared<SealedSession>(*secret, false, answer.slot, hello->slot);
            ForgetOldest(*member);
            // The new session replaces the old one only once the peer has used it, as anybody may send an old
            // hello.
            greeting = member->greetings.insert(
                member->greetings.end(), {hello->fresh, handshake::Write(answer), session, hello->life});
        }
        if (from && !member->direct) member->direct = from;
        Reply(member, from, greeting->answer);
    }

    void ForgetOldest(Member& member) {
        if (member.greetings.size() < MostGreetings) return;
        if (auto& unused = member.greetings.front().session) slots.erase(unused->ownSlot);
        member.greetings.pop_front();
    }

    void HandleAnswer(View datagram, NetAddress from) {
        auto answer = handshake::Read<handshake::Answer>(datagram);
        Member* member = answer ? Awaiting(answer->to) : nullptr;
        if (!member || !handshake::Equal(answer->tag, answer->TagBy(member->shared, member->hello))) return;
        auto secret = handshake::SecretOfBeginner(own, *member->fresh, member->open, member->shared,
                                                  member->hello, *answer);
        if (!secret) return;
        if (member->current) slots.erase(member->current->ownSlot);
        slots[answer->to].session = member->current =
            std::make_shared<SealedSession>(*secret, true, answer->to, answer->slot);
        member->fresh.reset();
        member->heard = now;
        if (from) member->direct = from;
        NoteLife(*member, answer->life);
        // The peer answers nothing but hellos: it closed the connection while this computer was suspended.
        if (++member->answers >= GivenUp && member->feed) CloseLine(*member);
        // The peer uses the new keys once it has received a datagram encrypted with them.
        SendSealed(*member, {});
    }

    void NoteLife(Member& member, uint64_t theirs) {
        if (member.life != 0 && member.life != theirs) CloseLine(member);
        member.life = theirs;
    }

    // Connections, messages and the step

    void CloseLine(Member& member) {
        if (member.line) enet_peer_reset(member.line);
        member.line = nullptr;
        member.connectAt = now + ConnectAgain;
        if (!member.feed) return;
        member.heardUntil = member.feed->Heard();
        member.feed.reset();
        notices.emplace_back(member.id, false);
    }

    void Care(Member& member) {
        member.searched -= std::min(member.searched, SearchedInStep);
        if (member.wantedSince == 0) member.wantedSince = now; // it was added before the first step
        // Hellos become rarer, because a peer may have given somebody else's address.
        double tried = now - std::max(member.heard, member.wantedSince);
        double pause = std::clamp(tried / 10, HelloEvery, LongestHelloPause);
        if (member.begins && (!member.current || now - member.heard > SilentFor) &&
            now - member.helloAt > pause)
            SayHello(member);
        if (!member.begins && !member.current && now - member.helloAt > pause) {
            member.helloAt = now;
            // Makes our own router let the peer's datagrams in.
            uint8_t knock[SealedSession::Head]{Knock};
            SendEverywhere(member, knock);
        }
        if (member.begins && member.current && !member.line && now >= member.connectAt) {
            ENetAddress address{member.number, 1};
            member.line = enet_host_connect(host, &address, Channels, 0);
        }
        if (!member.feed) return;
        member.feed->Feed(now, busyLines);
        if (member.feed->Stuck(now)) CloseLine(member);
    }

    void Service() {
        do Events();
        while (!arrived.empty()); // the library takes only some at a time, and the rest would pile up
    }

    void Events() {
        ENetEvent event;
        while (enet_host_service(host, &event, 0) > 0) {
            auto found = byNumber.find(event.peer->address.host);
            Member* member = found == byNumber.end() ? nullptr : found->second;
            if (event.type == ENET_EVENT_TYPE_CONNECT) {
                if (!member) {
                    enet_peer_reset(event.peer);
                    continue;
                }
                if (member->line && member->line != event.peer) CloseLine(*member);
                member->line = event.peer;
                member->feed.emplace(*member->line, now, member->heardUntil);
                member->lineNumber = ++lastLine;
                notices.emplace_back(member->id, true);
            } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
                if (!member || member->line != event.peer) continue;
                member->line = nullptr;
                CloseLine(*member);
            } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
                if (member && member->line == event.peer && member->feed)
                    Hear(*member, event.channelID, {event.packet->data, event.packet->dataLength},
                         event.packet->flags & ENET_PACKET_FLAG_RELIABLE);
                enet_packet_destroy(event.packet);
            }
        }
    }

    void Hear(Member& member, int channel, View packet, bool reliable) {
        if (channel >= Channels) return;
        try {
            auto heard = member.feed->Hear(channel, packet, reliable, options.longestMessage, now);
            if (!heard) return;
            size_t& waiting = unheard[member.id];
            waiting += heard->bytes.size() + MessageCost;
            Require(waiting <= std::max(options.longestMessage, SmallestUnheard), "Unheard messages");
            inbox[size_t(channel)].push_back({member.id, std::move(heard->bytes), heard->sent});
        } catch (const InvalidData&) {
            Refuse(member);
        }
    }

    // Disconnects a peer that sends malformed messages, or too many. Other peers aren't affected.
    void Refuse(Member& member) {
        LogWarning("A crewmate sent rubbish or too much data, and was disconnected.");
        CloseLine(member);
        for (auto& messages : inbox)
            std::erase_if(messages, [&](const Message& message) { return message.from == member.id; });
        unheard.erase(member.id);
        member.wanted = member.begins = false;
    }

    bool Send(Member& member, int channel, View message, bool reliable) {
        if (!member.feed || message.size() > (reliable ? LongestMessage : LongestUnreliable)) return false;
        if (!reliable) return member.feed->SendUnreliable(channel, message, now);
        // The peer can't keep up with what it is sent.
        if (member.feed->Waiting() > MostUnsent) {
            CloseLine(member);
            return false;
        }
        member.feed->Send(channel, message, now);
        member.feed->Feed(now, busyLines);
        return true;
    }

    void Step(double time) {
        now = time;
        EnetSockets::SetTime(now);
        ReceiveDatagrams();
        Service();
        busyLines = int(std::ranges::count_if(
            members, [](auto& one) { return one.second->feed && one.second->feed->Waiting() > 0; }));
        // Includes connections that are still being made.
        for (ENetPeer& line : std::span(host->peers, host->peerCount)) {
            if (line.state != ENET_PEER_STATE_DISCONNECTED) LineFeed::KeepLively(line);
        }
        std::vector<uint64_t> gone;
        for (auto& [id, member] : members) {
            Care(*member);
            double stays = member->current ? StrangersStay : UnprovenStay;
            if (!member->wanted || (options.strangers && now - member->heard > stays)) gone.push_back(id);
        }
        for (uint64_t id : gone) {
            if (Member* member = Find(id)) End(*member);
        }
        enet_host_flush(host);
        for (auto [id, connected] : std::exchange(notices, {})) network.Changed(id, connected);
    }
};

PeerNetwork::PeerNetwork(const KeyPair& own, Datagrams& datagrams, Options options)
    : state(std::make_unique<State>(*this, own, datagrams, std::move(options))) {}
PeerNetwork::~PeerNetwork() = default;

uint64_t PeerNetwork::IdOf(const SealKey& open) { return HashText64(Sha256Hex(open)); }
uint64_t PeerNetwork::OwnId() const { return state->ownId; }

void PeerNetwork::Add(const SealKey& peer, std::span<const NetAddress> addresses, bool knowsUs) {
    Member* member = state->Find(IdOf(peer));
    if (!member) {
        member = state->Make(peer);
        if (!member) return;
        member->begins = !knowsUs || state->own.open < peer; // exactly one of two peers that know each other
    }
    for (NetAddress address : addresses) {
        if (address && std::ranges::find(member->addresses, address) == member->addresses.end()) {
            member->addresses.push_back(address);
            member->wantedSince = state->now;
        }
    }
}

void PeerNetwork::Remove(uint64_t peer) {
    Member* member = state->Find(peer);
    if (!member) return;
    if (member->line) enet_peer_disconnect_now(member->line, 0);
    member->line = nullptr;
    state->End(*member);
}

void PeerNetwork::UseRelay(uint64_t peer) { state->relay = peer; }

uint64_t PeerNetwork::LineTo(uint64_t peer) const {
    const Member* member = state->Find(peer);
    return member && member->feed ? member->lineNumber : 0;
}

PeerNetwork::Quality PeerNetwork::QualityOf(uint64_t peer) const {
    const Member* member = state->Find(peer);
    if (!member || !member->feed) return {};
    return {float(member->line->roundTripTime) / 1000, state->now - member->hearsUs < DirectSeconds};
}

NetAddress PeerNetwork::AddressOf(uint64_t peer) const {
    const Member* member = state->Find(peer);
    return member ? member->direct : NetAddress();
}

NetAddress PeerNetwork::ProvenAddressOf(uint64_t peer) const {
    const Member* member = state->Find(peer);
    return member ? member->proven : NetAddress();
}

SealKey PeerNetwork::KeyOf(uint64_t peer) const {
    const Member* member = state->Find(peer);
    return member ? member->open : SealKey();
}

bool PeerNetwork::Send(uint64_t peer, int channel, std::span<const uint8_t> message, bool reliable) {
    Member* member = state->Find(peer);
    return member && channel >= 0 && channel < Channels && state->Send(*member, channel, message, reliable);
}

size_t PeerNetwork::Waiting(uint64_t peer) const {
    const Member* member = state->Find(peer);
    return member && member->feed ? member->feed->Waiting() + member->feed->UnderWay() : 0;
}

size_t PeerNetwork::Waiting() const {
    size_t bytes = 0;
    for (auto& [id, member] : state->members) bytes += Waiting(id);
    return bytes;
}

bool PeerNetwork::Receive(int channel, Message& message) {
    auto& inbox = state->inbox[size_t(channel)];
    if (inbox.empty()) return false;
    message = std::move(inbox.front());
    inbox.pop_front();
    auto unheard = state->unheard.find(message.from);
    if (unheard != state->unheard.end()) {
        unheard->second -= std::min(unheard->second, message.bytes.size() + MessageCost);
        if (unheard->second == 0) state->unheard.erase(unheard);
    }
    return true;
}

void PeerNetwork::Step(double now) { state->Step(now); }

} // namespace engine
