#pragma once
#include "engine/core/Reader.h"
#include "engine/core/Seal.h"
#include "engine/core/Writer.h"
#include "engine/network/Datagrams.h"

#include <array>
#include <optional>
#include <vector>

/// What two machines that know each other's keys say to begin a session, and what they work out of it.
/// Nothing is kept here: `PeerNetwork` remembers, sends and sets the limits. docs/network.md tells how it
/// goes.
namespace engine::handshake {

using Tag = std::array<uint8_t, 16>;

/// From the one who begins.
struct Hello {
    static constexpr uint8_t Kind = 1;
    uint16_t slot = 0;       ///< where the sender expects the session's datagrams
    uint64_t life = 0;       ///< of the sender's program: another one means that it was started again
    SealKey open{}, fresh{}; ///< the key by which the sender is known, and one for this session alone
    Tag cookie{};            ///< that the other one gave, if any
    Tag tag{};

    template <class V> void VisitLasting(V& v) { v(slot, life, open, fresh); } ///< what the session rests on
    template <class V> void Visit(V& v) {
        VisitLasting(v);
        v(cookie, tag);
    }
    /// The right tag: only these two can make it.
    Tag TagBy(const SealKey& shared) const;
};

struct Answer {
    static constexpr uint8_t Kind = 2;
    uint16_t to = 0, slot = 0; ///< the hello's, and where the sender expects the session's datagrams
    uint64_t life = 0;
    SealKey fresh{};
    Tag tag{};

    template <class V> void VisitLasting(V& v) { v(to, slot, life, fresh); }
    template <class V> void Visit(V& v) {
        VisitLasting(v);
        v(tag);
    }
    Tag TagBy(const SealKey& shared, const Hello& hello) const;
};

/// In place of an answer: the hello is to come again, with this cookie in it.
struct Cookie {
    static constexpr uint8_t Kind = 7;
    uint16_t to = 0;
    SealKey fresh{}; ///< the hello's: only a machine that heard that one can know it
    Tag cookie{};

    template <class V> void Visit(V& v) { v(to, fresh, cookie); }
};

/// Takes the same time wherever they differ.
bool Equal(const Tag& one, const Tag& other);

template <class T> std::vector<uint8_t> Write(const T& said) {
    Writer writer;
    writer.Byte(T::Kind);
    writer(said);
    return writer.Take();
}
/// None for a datagram of another length.
template <class T> std::optional<T> Read(std::span<const uint8_t> datagram) {
    static const size_t size = Write(T()).size();
    if (datagram.size() != size) return std::nullopt;
    T said;
    Reader reader(datagram.subspan(1));
    reader(said);
    return said;
}

/// What the session's keys are made of, worked out by each side from its own secrets; none when the other's
/// fresh key is no key. `shared` is what both know from their lasting keys.
std::optional<SealKey> SecretOfBeginner(const KeyPair& own, const KeyPair& fresh, const SealKey& peer,
                                        const SealKey& shared, const Hello& hello, const Answer& answer);
std::optional<SealKey> SecretOfOther(const KeyPair& own, const KeyPair& fresh, const SealKey& shared,
                                     const Hello& hello, const Answer& answer);

/// Whoever sends the cookie of an address hears what is sent there, and was there a moment ago. Making and
/// checking one costs next to nothing, and none is remembered.
class Cookies {
public:
    Tag For(NetAddress address, double now) const;
    bool Fits(const Tag& cookie, NetAddress address, double now) const;

private:
    Tag Of(NetAddress address, int64_t period) const;
    SealKey secret = KeyPair::Make().secret;
};

} // namespace engine::handshake
