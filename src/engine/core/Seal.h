#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

namespace engine {

using SealKey = std::array<uint8_t, 32>;

/// A device's secret and the public half by which others know it.
struct KeyPair {
    SealKey secret{}, open{};

    static KeyPair Make();
    static KeyPair Of(const SealKey& secret);
    /// What only these two can work out; none when the other half is no key.
    std::optional<SealKey> SharedWith(const SealKey& other) const;
};

/// A new key from secret ones, for one purpose, bound to what was said in the open.
SealKey DeriveKey(std::span<const uint8_t> secret, std::span<const uint8_t> said, std::string_view purpose);

/// Encrypts and checks the datagrams of one direction. A number must never be used twice.
class Seal {
public:
    static constexpr size_t TagBytes = 16;

    explicit Seal(const SealKey& key);
    ~Seal();
    Seal(Seal&&) noexcept;
    Seal& operator=(Seal&&) noexcept;

    /// `out` takes the sealed bytes and the tag behind them. `open` is sent along readably, but can't be
    /// changed either.
    void Close(uint64_t number, std::span<const uint8_t> open, std::span<const uint8_t> plain, uint8_t* out);
    /// False when a bit was changed; `out` is as long as the bytes without their tag.
    [[nodiscard]] bool Open(uint64_t number, std::span<const uint8_t> open, std::span<const uint8_t> sealed,
                            uint8_t* out);

private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace engine
