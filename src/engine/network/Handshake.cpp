#include "engine/network/Handshake.h"

#include <algorithm>
#include <cmath>

namespace engine::handshake {
namespace {

// A cookie is valid for at least this many seconds, and at most for twice as many.
constexpr double CookieSeconds = 10;

Tag TagOf(const SealKey& key) {
    Tag tag;
    std::copy_n(key.begin(), tag.size(), tag.begin());
    return tag;
}

/// The fields of both messages that the session's keys depend on.
std::vector<uint8_t> Said(const Hello& hello, const Answer& answer) {
    Writer writer;
    const_cast<Hello&>(hello).VisitLasting(writer);
    const_cast<Answer&>(answer).VisitLasting(writer);
    return writer.Take();
}

std::optional<SealKey> Secret(const SealKey& shared, const std::optional<SealKey>& fresh,
                              const std::optional<SealKey>& beginnersFresh,
                              const std::optional<SealKey>& othersFresh, const Hello& hello,
                              const Answer& answer) {
    if (!fresh || !beginnersFresh || !othersFresh) return std::nullopt;
    Writer secrets;
    secrets(shared, *fresh, *beginnersFresh, *othersFresh);
    return DeriveKey(secrets.Data(), Said(hello, answer), "session");
}

} // namespace

bool Equal(const Tag& one, const Tag& other) {
    uint8_t different = 0;
    for (size_t i = 0; i < one.size(); i++) different |= one[i] ^ other[i];
    return different == 0;
}

Tag Hello::TagBy(const SealKey& shared) const {
    Writer writer;
    const_cast<Hello*>(this)->VisitLasting(writer);
    writer(cookie);
    return TagOf(DeriveKey(shared, writer.Data(), "hello"));
}

Tag Answer::TagBy(const SealKey& shared, const Hello& hello) const {
    return TagOf(DeriveKey(shared, Said(hello, *this), "answer"));
}

std::optional<SealKey> SecretOfBeginner(const KeyPair& own, const KeyPair& fresh, const SealKey& peer,
                                        const SealKey& shared, const Hello& hello, const Answer& answer) {
    return Secret(shared, fresh.SharedWith(answer.fresh), fresh.SharedWith(peer),
                  own.SharedWith(answer.fresh), hello, answer);
}

std::optional<SealKey> SecretOfOther(const KeyPair& own, const KeyPair& fresh, const SealKey& shared,
                                     const Hello& hello, const Answer& answer) {
    return Secret(shared, fresh.SharedWith(hello.fresh), own.SharedWith(hello.fresh),
                  fresh.SharedWith(hello.open), hello, answer);
}

Tag Cookies::Of(NetAddress address, int64_t period) const {
    Writer writer;
    writer(address, period);
    return TagOf(DeriveKey(secret, writer.Data(), "cookie"));
}

Tag Cookies::For(NetAddress address, double now) const {
    return Of(address, int64_t(std::floor(now / CookieSeconds)));
}

bool Cookies::Fits(const Tag& cookie, NetAddress address, double now) const {
    return Equal(cookie, For(address, now)) || Equal(cookie, For(address, now - CookieSeconds));
}

} // namespace engine::handshake
