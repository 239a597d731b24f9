#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

namespace engine {

using SealKey = std::array<uint8_t, 32>;

/// A secret key, and the public key (`open`) that belongs to it.
struct KeyPair {
    SealKey secret{}, open{};

    static KeyPair Make();
    static KeyPair Of(const SealKey& secret);
    /// `other` is another pair's public key. Returns the key that only the owners of the two pairs can
    /// compute, or nothing if `other` is invalid.
    std::optional<SealKey> SharedWith(const SealKey& other) const;
};

/// Computes a key for one purpose from a secret and from `said`, which may be public.
SealKey DeriveKey(std::span<const uint8_t> secret, std::span<const uint8_t> said, std::string_view purpose);

/// Computes a key from a short code. This is slow on purpose, and holds up a frame for about 15 ms: trying
/// out all crew codes takes one processor core half a year.
SealKey SlowKey(std::string_view code);

/// Encrypts or decrypts the datagrams of one direction of a connection. Each datagram needs a number of its
/// own: using one twice would break the encryption.
class Seal {
public:
    static constexpr size_t TagBytes = 16;

    explicit Seal(const SealKey& key);
    ~Seal();
    Seal(Seal&&) noexcept;
    Seal& operator=(Seal&&) noexcept;

    /// Writes the encrypted bytes of `plain` to `out`, followed by a tag of `TagBytes`. `open` is sent
    /// unencrypted, but `Open` detects any change of it.
    void Close(uint64_t number, std::span<const uint8_t> open, std::span<const uint8_t> plain, uint8_t* out);
    /// Decrypts to `out`, which must have room for `sealed` without its tag. Returns false if anything was
    /// changed on the way.
    [[nodiscard]] bool Open(uint64_t number, std::span<const uint8_t> open, std::span<const uint8_t> sealed,
                            uint8_t* out);

private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace engine
