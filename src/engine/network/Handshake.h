#pragma once
#include "engine/core/Reader.h"
#include "engine/core/Seal.h"
#include "engine/core/Writer.h"
#include "engine/network/Datagrams.h"

#include <array>
#include <optional>
#include <vector>

/// The messages with which two computers begin an encrypted session, and the secret that they derive from
/// them. `PeerNetwork` sends the messages, stores the results and limits how many are answered.
/// docs/network.md explains the exchange.
namespace engine::handshake {

using Tag = std::array<uint8_t, 16>;

/// The first message, from the side that begins.
struct Hello {
    static constexpr uint8_t Kind = 1;
    uint16_t slot = 0; ///< the sender's number for the session, which all datagrams to it will carry
    uint64_t life = 0; ///< a random number, chosen when the sender started: a new one means a restart
    /// Public keys: the sender's long-term one, by which others know it, and one for this session only.
    SealKey open{}, fresh{};
    Tag cookie{}; ///< the one that the other side sent; zeros before that
    Tag tag{};

    /// Visits the fields that the session's keys depend on.
    template <class V> void VisitLasting(V& v) { v(slot, life, open, fresh); }
    template <class V> void Visit(V& v) {
        VisitLasting(v);
        v(cookie, tag);
    }
    /// Returns the tag that a genuine hello has. Only the two computers that know `shared` can compute it.
    Tag TagBy(const SealKey& shared) const;
};

struct Answer {
    static constexpr uint8_t Kind = 2;
    uint16_t to = 0, slot = 0; ///< the slot in the hello, and the sender's own number for the session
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

/// Sent instead of an answer: asks for the same hello again, with this cookie in it.
struct Cookie {
    static constexpr uint8_t Kind = 7;
    uint16_t to = 0;
    SealKey fresh{}; ///< copied from the hello, to prove that the cookie's sender has received it
    Tag cookie{};

    template <class V> void Visit(V& v) { v(to, fresh, cookie); }
};

/// Takes the same time wherever the tags differ, so that nobody can guess a tag byte by byte.
bool Equal(const Tag& one, const Tag& other);

template <class T> std::vector<uint8_t> Write(const T& said) {
    Writer writer;
    writer.Byte(T::Kind);
    writer(said);
    return writer.Take();
}
/// None if the datagram doesn't have exactly the length of a `T`.
template <class T> std::optional<T> Read(std::span<const uint8_t> datagram) {
    static const size_t size = Write(T()).size();
    if (datagram.size() != size) return std::nullopt;
    T said;
    Reader reader(datagram.subspan(1));
    reader(said);
    return said;
}

/// Returns the secret from which the session's keys are derived; for the side that sent the hello. None if
/// the other side's fresh key is invalid. `shared` is the secret derived from the two long-term keys.
std::optional<SealKey> SecretOfBeginner(const KeyPair& own, const KeyPair& fresh, const SealKey& peer,
                                        const SealKey& shared, const Hello& hello, const Answer& answer);
/// Returns the same secret, for the side that sent the answer.
std::optional<SealKey> SecretOfOther(const KeyPair& own, const KeyPair& fresh, const SealKey& shared,
                                     const Hello& hello, const Answer& answer);

/// Makes and checks cookies. By returning the cookie for its address, a sender proves that it receives what
/// is sent there. Cookies take almost no time and aren't stored.
class Cookies {
public:
    Tag For(NetAddress address, double now) const;
    bool Fits(const Tag& cookie, NetAddress address, double now) const;

private:
    Tag Of(NetAddress address, int64_t period) const;
    SealKey secret = KeyPair::Make().secret;
};

} // namespace engine::handshake
