#include "engine/network/PeerNetwork.h"
#include "engine/core/Hash.h"
#include "engine/core/Log.h"
#include "engine/network/EnetSockets.h"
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

/// The first byte of a datagram. `SealedSession::Kind` is one more.
enum Kind : uint8_t { Hello = 1, Answer = 2, ToRelay = 4, FromRelay = 5, Knock = 6 };
constexpr uint8_t HearsYou = 1; // a note on sealed datagrams: yours come without the relay

constexpr size_t TagBytes = 16;
constexpr size_t HelloBytes = 1 + 2 + 8 + 32 + 32 + TagBytes, AnswerBytes = 1 + 2 + 2 + 8 + 32 + TagBytes;
constexpr size_t Largest = 1500; // bytes of a datagram

// Seconds
constexpr double HelloEvery = 0.2, SilentFor = 3, DirectFor = 0.3, TryDirectEvery = 0.2, ConnectAgain = 1;
constexpr double DirectSeconds = 2; // without a word by the direct way it counts as gone
constexpr double TooLate = 30;      // a line on which messages wait so long is of no use
constexpr double LongestHelloPause = 2;
constexpr int Transfer = 2; // a channel whose messages may take their time, as long as some go

constexpr size_t MostGreetings = 8;      // of one peer that are remembered
constexpr size_t MostUnheard = 64 << 20; // bytes of one peer's messages that nobody has received yet
constexpr size_t MostUnsent = 64 << 20;  // bytes that wait for one peer
constexpr size_t MessageCost = 64;       // of each in memory, beside its bytes

// The library's settings, tried with sixteen players on a bad line
constexpr uint32_t Mtu = 1200, WindowBytes = 512 << 10;
constexpr uint32_t ShortestTimeout = 15'000,
                   LongestTimeout = 30'000; // milliseconds of silence that end a line
constexpr uint32_t ThrottleInterval = 5000, ThrottleUp = 2, ThrottleDown = 0; // it may not drop poses

// Long messages are cut, so that none holds up a frame or the messages behind it.
constexpr size_t PieceBytes = 8 << 10;
enum Piece : uint8_t { Whole, First, More };

// How many bytes may be under way on a line: more, as long as it doesn't get slower by it.
constexpr size_t FirstLimit = 32 << 10, LimitStep = 8 << 10, SmallestLimit = 16 << 10;
constexpr double LimitEvery = 0.1;
constexpr uint32_t MoreDelay = 40; // milliseconds, shared by all lines that are busy

template <class T> void Put(Bytes& to, const T& value) {
    auto* data = reinterpret_cast<const uint8_t*>(&value);
    to.insert(to.end(), data, data + sizeof value);
}
template <class T> T Take(View& from) {
    T value;
    std::memcpy(&value, from.data(), sizeof value);
    from = from.subspan(sizeof value);
    return value;
}
void PutTag(Bytes& to, const SealKey& key) { to.insert(to.end(), key.begin(), key.begin() + TagBytes); }
bool TagFits(View tag, const SealKey& key) {
    uint8_t different = 0; // takes as long for the first byte as for the last
    for (size_t i = 0; i < TagBytes; i++) different |= tag[i] ^ key[i];
    return different == 0;
}

struct Member {
    uint64_t id;
    SealKey open, shared; ///< the second only these two know
    uint32_t number;      ///< its address for the library
    bool wanted = true;
    bool begins = false; ///< this side says hello
    std::vector<NetAddress> addresses;
    NetAddress direct;      ///< from where its last datagram came
    double wantedSince = 0; ///< or since when it has its newest address
    double heard = -1e9, heardDirect = -1e9, hearsUs = -1e9, triedDirect = -1e9;

    // The handshake
    std::optional<KeyPair> fresh; ///< while an answer is awaited
    uint16_t helloSlot = 0;
    Bytes hello;
    double helloAt = -1e9;
    /// Somebody may send an overheard hello again: it gets its old answer, and displaces no newer one.
    struct Greeting {
        SealKey fresh; ///< of the hello
        Bytes answer;
        std::shared_ptr<SealedSession> session; ///< until it is used
        uint64_t life;
    };
    std::deque<Greeting> greetings; ///< the oldest first
    uint64_t life = 0;              ///< of its program: another one means that it was started again
    std::shared_ptr<SealedSession> current;

    // The library's line
    ENetPeer* line = nullptr;
    bool connected = false;
    uint64_t lineNumber = 0;
    double connectAt = 0;
    struct Waiting {
        Bytes bytes;
        double since;
    };
    std::array<std::deque<Waiting>, PeerNetwork::Channels> waiting;
    size_t waitingBytes = 0, limit = FirstLimit;
    double tookSome = 0; ///< of what waits
    double limitAt = 0;
    struct Assembly {
        Bytes bytes;
        size_t total = 0;
    };
    std::array<Assembly, PeerNetwork::Channels> assemblies;
    std::optional<uint16_t> lastStamp;
    double stampTime = 0;
};

size_t UnderWay(const ENetPeer& line) {
    size_t bytes = line.reliableDataInTransit;
    auto& list = const_cast<ENetList&>(line.outgoingCommands);
    for (auto* i = enet_list_begin(&list); i != enet_list_end(&list); i = enet_list_next(i))
        bytes += reinterpret_cast<ENetOutgoingCommand*>(i)->fragmentLength;
    return bytes;
}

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
        std::shared_ptr<SealedSession> session; ///< none while its answer is awaited
    };
    std::map<uint16_t, Slot> slots;
    uint16_t lastSlot = 0;
    uint64_t relay = 0;
    std::deque<std::pair<uint32_t, Bytes>> arrived; ///< opened, for the library
    std::array<std::deque<Message>, Channels> inbox;
    std::map<uint64_t, size_t> unheard;             ///< bytes of each peer in it
    int strangersNow = 0;                           ///< who said hello in this step
    std::vector<std::pair<uint64_t, bool>> notices; ///< told last: who hears them may change the members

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
        host->mtu = Mtu;
        host->duplicatePeers = 2;
        host->maximumPacketSize = 2 * PieceBytes;
        host->maximumWaitingData = 1 << 20;
        host->randomSeed = uint32_t(life); // a host made again within a second would get the same numbers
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
        auto shared = own.SharedWith(open);
        if (!shared || open == own.open || int(members.size()) >= options.mostPeers) return nullptr;
        auto made = std::make_unique<Member>();
        made->id = IdOf(open), made->open = open, made->shared = *shared;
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
        Bytes wrapped{ToRelay};
        Put(wrapped, by->current->theirSlot);
        wrapped.insert(wrapped.end(), by->current->pass.begin(), by->current->pass.begin() + 8);
        Put(wrapped, member.id);
        wrapped.insert(wrapped.end(), datagram.begin(), datagram.end());
        datagrams.Send(by->direct, wrapped);
        return true;
    }

    // Straight to the peer as long as it says that it arrives; else by the relay as well. The peer drops what
    // comes twice.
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
        SendEverywhere(member, datagram);
    }

    void ReceiveDatagrams() {
        uint8_t buffer[Largest];
        strangersNow = 0;
        for (int i = 0; i < 4096; i++) {
            NetAddress from;
            auto size = datagrams.Receive(from, buffer);
            if (!size) break;
            Handle({buffer, *size}, from);
        }
    }

    // An empty address: it came by the relay.
    void Handle(View datagram, NetAddress from) {
        if (datagram.size() < SealedSession::Head) return;
        if (datagram[0] >= 'A') {
            if (options.others && from) options.others(datagram, from);
            return;
        }
        switch (datagram[0]) {
        case Hello:
            return HandleHello(datagram, from);
        case Answer:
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
        if (!options.mayRelay || datagram.size() < 1 + 2 + 8 + 8) return;
        View rest = datagram.subspan(1);
        auto slot = slots.find(Take<uint16_t>(rest));
        if (slot == slots.end() || !slot->second.session ||
            !std::equal(rest.begin(), rest.begin() + 8, slot->second.session->pass.begin()))
            return;
        rest = rest.subspan(8);
        uint64_t sender = slot->second.member->id;
        Member* to = Find(Take<uint64_t>(rest));
        if (!to || !to->direct || !options.mayRelay(sender, to->id)) return;
        Bytes wrapped{FromRelay};
        Put(wrapped, sender);
        wrapped.insert(wrapped.end(), rest.begin(), rest.end());
        datagrams.Send(to->direct, wrapped);
    }

    void HandleSealed(View datagram, NetAddress from) {
        auto slot = slots.find(SealedSession::SlotOf(datagram));
        if (slot == slots.end() || !slot->second.session) return;
        Member& member = *slot->second.member;
        std::shared_ptr<SealedSession> session = slot->second.session;
        auto opened = session->Open(datagram);
        if (!opened) return;
        auto greeting = std::ranges::find(member.greetings, session, &Member::Greeting::session);
        if (greeting != member.greetings.end()) { // our answer has arrived: the old keys may go
            if (member.current) slots.erase(member.current->ownSlot);
            member.current = std::move(greeting->session);
            NoteLife(member, greeting->life);
        }
        member.heard = now;
        if (from && opened->newest) member.direct = from;
        if (from) member.heardDirect = now;
        if (opened->note & HearsYou) member.hearsUs = now;
        if (!opened->plain.empty()) arrived.emplace_back(member.number, std::move(opened->plain));
    }

    size_t NextArrived(ENetAddress& from, std::span<uint8_t> into) {
        while (!arrived.empty()) {
            auto [number, bytes] = std::move(arrived.front());
            arrived.pop_front();
            if (bytes.size() > into.size()) continue;
            from = {number, 1};
            std::copy(bytes.begin(), bytes.end(), into.begin());
            return bytes.size();
        }
        return 0;
    }

    // The handshake: both sides make a fresh key, so that old datagrams stay secret for ever

    void SayHello(Member& member) {
        if (!member.fresh) {
            member.fresh = KeyPair::Make();
            member.helloSlot = NewSlot(member, nullptr);
            member.hello = {Hello};
            Put(member.hello, member.helloSlot);
            Put(member.hello, life);
            Put(member.hello, own.open);
            Put(member.hello, member.fresh->open);
            PutTag(member.hello, DeriveKey(member.shared, member.hello, "hello"));
        }
        member.helloAt = now;
        SendEverywhere(member, member.hello);
        SendByRelay(member, member.hello);
    }

    void HandleHello(View datagram, NetAddress from) {
        if (datagram.size() != HelloBytes) return;
        View rest = datagram.subspan(1);
        uint16_t theirSlot = Take<uint16_t>(rest);
        uint64_t theirLife = Take<uint64_t>(rest);
        SealKey open = Take<SealKey>(rest), fresh = Take<SealKey>(rest);
        uint64_t id = IdOf(open);
        Member* member = Find(id);
        bool stranger = !member;
        if (stranger) { // working out what we share costs something
            if (!options.strangers || ++strangersNow > 20) return;
            member = Make(open);
        }
        if (!member || member->open != open) return;
        SealKey tag = DeriveKey(member->shared, datagram.first(HelloBytes - TagBytes), "hello");
        if (!TagFits(rest, tag)) {
            if (stranger) End(*member);
            return;
        }
        if (stranger) member->heard = now;
        auto greeting = std::ranges::find(member->greetings, fresh, &Member::Greeting::fresh);
        if (greeting == member->greetings.end()) {
            KeyPair ours = KeyPair::Make();
            auto both = ours.SharedWith(fresh), oursWithOpen = ours.SharedWith(open),
                 ownWithFresh = own.SharedWith(fresh);
            if (!both || !oursWithOpen || !ownWithFresh) return;
            uint16_t slot = NewSlot(*member, nullptr);
            Bytes answer{Answer};
            Put(answer, theirSlot), Put(answer, slot);
            Put(answer, life);
            Put(answer, ours.open);
            SealKey secret = Agree(*member, *both, *ownWithFresh, *oursWithOpen, datagram, answer);
            PutTag(answer, DeriveKey(secret, {}, "answer"));
            auto session = slots[slot].session =
                std::make_shared<SealedSession>(secret, false, slot, theirSlot);
            ForgetOldest(*member);
            // Counts once the peer has used the keys: an old hello may be sent by anybody.
            greeting = member->greetings.insert(member->greetings.end(),
                                                {fresh, std::move(answer), session, theirLife});
        }
        if (from && !member->direct) member->direct = from;
        if (from)
            datagrams.Send(from, greeting->answer);
        else
            SendByRelay(*member, greeting->answer);
    }

    void ForgetOldest(Member& member) {
        if (member.greetings.size() < MostGreetings) return;
        if (auto& unused = member.greetings.front().session) slots.erase(unused->ownSlot);
        member.greetings.pop_front();
    }

    // From all four exchanges, in the order: fresh with fresh, the beginner's fresh with the other's own, the
    // beginner's own with the other's fresh; and what they share for ever.
    static SealKey Agree(const Member& member, const SealKey& fresh, const SealKey& beginnersFresh,
                         const SealKey& beginnersOwn, View hello, View answer) {
        Bytes secrets, said(hello.begin(), hello.end());
        for (const SealKey& key : {member.shared, fresh, beginnersFresh, beginnersOwn}) Put(secrets, key);
        said.insert(said.end(), answer.begin(), answer.end());
        return DeriveKey(secrets, said, "session");
    }

    void HandleAnswer(View datagram, NetAddress from) {
        if (datagram.size() != AnswerBytes) return;
        View rest = datagram.subspan(1);
        auto slot = slots.find(Take<uint16_t>(rest));
        if (slot == slots.end() || slot->second.session) return;
        Member& member = *slot->second.member;
        if (!member.fresh || member.helloSlot != slot->first) return;
        uint16_t theirSlot = Take<uint16_t>(rest);
        uint64_t theirLife = Take<uint64_t>(rest);
        SealKey fresh = Take<SealKey>(rest);
        auto both = member.fresh->SharedWith(fresh), freshWithOpen = member.fresh->SharedWith(member.open),
             ownWithFresh = own.SharedWith(fresh);
        if (!both || !freshWithOpen || !ownWithFresh) return;
        SealKey secret = Agree(member, *both, *freshWithOpen, *ownWithFresh, member.hello,
                               datagram.first(AnswerBytes - TagBytes));
        if (!TagFits(rest, DeriveKey(secret, {}, "answer"))) return;
        if (member.current) slots.erase(member.current->ownSlot);
        slot->second.session = member.current =
            std::make_shared<SealedSession>(secret, true, slot->first, theirSlot);
        member.fresh.reset();
        member.heard = now;
        if (from) member.direct = from;
        NoteLife(member, theirLife);
        SendSealed(member, {}); // the peer uses the new keys once something came under them
    }

    void NoteLife(Member& member, uint64_t theirs) {
        if (member.life != 0 && member.life != theirs) CloseLine(member);
        member.life = theirs;
    }

    // The library's lines

    void CloseLine(Member& member) {
        if (member.line) enet_peer_reset(member.line);
        member.line = nullptr;
        for (auto& waiting : member.waiting) waiting.clear();
        for (auto& assembly : member.assemblies) assembly = {};
        member.waitingBytes = 0, member.limit = FirstLimit;
        member.lastStamp.reset();
        member.connectAt = now + ConnectAgain;
        if (std::exchange(member.connected, false)) notices.emplace_back(member.id, false);
    }

    void Care(Member& member) {
        // Less and less often: a peer may have named the address of somebody else.
        double tried = now - std::max(member.heard, member.wantedSince);
        double pause = std::clamp(tried / 10, HelloEvery, LongestHelloPause);
        if (member.begins && (!member.current || now - member.heard > SilentFor) &&
            now - member.helloAt > pause)
            SayHello(member);
        if (!member.begins && !member.current && now - member.helloAt > pause) {
            member.helloAt = now; // opens the way through our own router
            uint8_t knock[SealedSession::Head]{Knock};
            SendEverywhere(member, knock);
        }
        if (member.begins && member.current && !member.line && now >= member.connectAt) {
            ENetAddress address{member.number, 1};
            member.line = enet_host_connect(host, &address, Channels, 0);
        }
        if (member.connected) Feed(member);
    }

    // Not before it stands: both sides compare what they began with.
    static void SetUp(ENetPeer& line) {
        enet_peer_timeout(&line, 1'000'000, ShortestTimeout, LongestTimeout);
        enet_peer_throttle_configure(&line, ThrottleInterval, ThrottleUp, ThrottleDown);
    }

    void Service() {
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
                SetUp(*member->line);
                member->connected = true;
                member->lineNumber = ++lastLine;
                notices.emplace_back(member->id, true);
            } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
                if (!member || member->line != event.peer) continue;
                member->line = nullptr;
                CloseLine(*member);
            } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
                if (member && member->line == event.peer)
                    Hear(*member, event.channelID, {event.packet->data, event.packet->dataLength},
                         event.packet->flags & ENET_PACKET_FLAG_RELIABLE);
                enet_packet_destroy(event.packet);
            }
        }
    }

    void Hear(Member& member, int channel, View packet, bool reliable) {
        if (channel >= Channels || packet.size() < (reliable ? 1 : 2)) return;
        auto deliver = [&](Bytes bytes, double sent) {
            size_t& waiting = unheard[member.id];
            waiting += bytes.size() + MessageCost;
            inbox[size_t(channel)].push_back({member.id, std::move(bytes), sent});
            if (waiting > MostUnheard) Refuse(member);
        };
        if (!reliable) {
            uint16_t stamp = Take<uint16_t>(packet);
            if (member.lastStamp) member.stampTime += int16_t(uint16_t(stamp - *member.lastStamp)) / 1000.0;
            member.lastStamp = stamp;
            return deliver({packet.begin(), packet.end()}, member.stampTime);
        }
        Member::Assembly& assembly = member.assemblies[size_t(channel)];
        auto kind = Take<uint8_t>(packet);
        if (kind == Whole) return deliver({packet.begin(), packet.end()}, 0);
        if (kind == First && packet.size() >= 4) {
            assembly = {{}, Take<uint32_t>(packet)};
        } else if (kind != More || assembly.total == 0) {
            return Refuse(member);
        }
        if (assembly.total > LongestMessage || packet.size() > assembly.total - assembly.bytes.size())
            return Refuse(member);
        assembly.bytes.insert(assembly.bytes.end(), packet.begin(), packet.end());
        if (assembly.bytes.size() < assembly.total) return;
        deliver(std::move(assembly.bytes), 0);
        assembly = {};
    }

    // Who sends what no program of ours would send loses their line, and nobody else does.
    void Refuse(Member& member) {
        LogWarning("A crewmate sent rubbish, or too much, and was cut off.");
        CloseLine(member);
        for (auto& messages : inbox)
            std::erase_if(messages, [&](const Message& message) { return message.from == member.id; });
        unheard.erase(member.id);
        member.wanted = member.begins = false;
    }

    // Sending

    bool Send(Member& member, int channel, View message, bool reliable) {
        if (!member.connected || message.size() > (reliable ? LongestMessage : LongestUnreliable))
            return false;
        if (!reliable) {
            Bytes stamped;
            Put(stamped, uint16_t(uint64_t(now * 1000)));
            stamped.insert(stamped.end(), message.begin(), message.end());
            return Give(member, channel, stamped, ENET_PACKET_FLAG_UNSEQUENCED);
        }
        if (member.waitingBytes > MostUnsent) { // who asks for more than they take
            CloseLine(member);
            return false;
        }
        auto& waiting = member.waiting[size_t(channel)];
        if (member.waitingBytes == 0) member.tookSome = now;
        bool whole = message.size() < PieceBytes;
        for (size_t at = 0; at < message.size() || at == 0;) {
            Bytes piece{uint8_t(whole ? Whole : at == 0 ? First : More)};
            if (!whole && at == 0) Put(piece, uint32_t(message.size()));
            size_t count = std::min(PieceBytes, message.size() - at);
            piece.insert(piece.end(), message.begin() + ptrdiff_t(at),
                         message.begin() + ptrdiff_t(at + count));
            member.waitingBytes += piece.size();
            waiting.push_back({std::move(piece), now});
            at += std::max<size_t>(count, 1);
        }
        Feed(member);
        return true;
    }

    static bool Give(Member& member, int channel, View bytes, uint32_t flags) {
        ENetPacket* packet = enet_packet_create(bytes.data(), bytes.size(), flags);
        if (packet && enet_peer_send(member.line, uint8_t(channel), packet) == 0) return true;
        if (packet) enet_packet_destroy(packet);
        return false;
    }

    void Feed(Member& member) {
        size_t underWay = UnderWay(*member.line);
        if (now >= member.limitAt) {
            member.limitAt = now + LimitEvery;
            uint32_t lines = 0;
            for (auto& [id, other] : members) lines += other->waitingBytes > 0;
            bool slower = member.line->lastRoundTripTime >
                          member.line->lowestRoundTripTime + MoreDelay / std::max(lines, 1u);
            if (slower)
                member.limit = std::max(member.limit * 3 / 4, SmallestLimit);
            else if (member.waitingBytes > 0)
                member.limit = std::min<size_t>(member.limit + LimitStep, WindowBytes);
        }
        for (int channel = 0; channel < Channels; channel++) {
            auto& waiting = member.waiting[size_t(channel)];
            while (!waiting.empty() && underWay < member.limit) {
                Bytes& piece = waiting.front().bytes;
                if (!Give(member, channel, piece, ENET_PACKET_FLAG_RELIABLE)) return;
                underWay += piece.size(), member.waitingBytes -= piece.size();
                member.tookSome = now;
                waiting.pop_front();
            }
        }
    }

    // Between two tries the library waits twice as long each time: on a bad line up to twenty seconds.
    static void KeepLively(ENetPeer& line) {
        line.windowSize = WindowBytes; // it sets its own again and again
        uint32_t longest = (line.roundTripTime + 4 * line.roundTripTimeVariance) * 3 / 2;
        bool first = true;
        for (auto* i = enet_list_begin(&line.sentReliableCommands);
             i != enet_list_end(&line.sentReliableCommands); i = enet_list_next(i)) {
            auto* command = reinterpret_cast<ENetOutgoingCommand*>(i);
            command->roundTripTimeout = std::min(command->roundTripTimeout, longest);
            uint32_t timeout = command->sentTime + command->roundTripTimeout;
            if (first || int32_t(timeout - line.nextTimeout) < 0) line.nextTimeout = timeout;
            first = false;
        }
    }

    void Step(double time) {
        now = time;
        EnetSockets::SetTime(now);
        ReceiveDatagrams();
        Service();
        std::vector<uint64_t> gone;
        for (auto& [id, member] : members) {
            Care(*member);
            if (member->connected) KeepLively(*member->line);
            bool late = std::ranges::any_of(member->waiting, [&](auto& waiting) {
                return &waiting != &member->waiting[Transfer] && !waiting.empty() &&
                       now - waiting.front().since > TooLate;
            });
            if (late || (member->waitingBytes > 0 && now - member->tookSome > TooLate)) CloseLine(*member);
            if (!member->wanted || (options.strangers && now - member->heard > LongestTimeout / 1000.0))
                gone.push_back(id);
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
        member->begins = !knowsUs || state->own.open < peer; // one of two who know each other
    }
    for (NetAddress address : addresses) {
        if (address && std::ranges::find(member->addresses, address) == member->addresses.end())
            member->addresses.push_back(address), member->wantedSince = state->now;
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
    return member && member->connected ? member->lineNumber : 0;
}

PeerNetwork::Quality PeerNetwork::QualityOf(uint64_t peer) const {
    const Member* member = state->Find(peer);
    if (!member || !member->connected) return {};
    return {float(member->line->roundTripTime) / 1000, state->now - member->hearsUs < DirectSeconds};
}

NetAddress PeerNetwork::AddressOf(uint64_t peer) const {
    const Member* member = state->Find(peer);
    return member ? member->direct : NetAddress();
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
    return member && member->connected ? member->waitingBytes + UnderWay(*member->line) : 0;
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
