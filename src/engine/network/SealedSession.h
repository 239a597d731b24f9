#pragma once
#include "engine/core/Seal.h"

#include <bitset>
#include <vector>

namespace engine {

/// What two machines agreed on in one handshake: a key for each direction. Datagrams of it are numbered, so
/// that none counts twice.
class SealedSession {
public:
    static constexpr uint8_t Kind = 3; ///< the first byte of its datagrams
    static constexpr size_t Head = 8, Extra = Head + Seal::TagBytes;

    /// `secret` is known to both alone; the one who began is the first.
    SealedSession(const SealKey& secret, bool first, uint16_t ownSlot, uint16_t theirSlot);

    /// `note` is a byte that only they can change.
    std::vector<uint8_t> Close(std::span<const uint8_t> plain, uint8_t note);
    struct Opened {
        std::vector<uint8_t> plain;
        uint8_t note;
        bool newest; ///< none with a higher number came before
    };
    /// None for a datagram that was changed, came before or is very old.
    std::optional<Opened> Open(std::span<const uint8_t> datagram);
    /// The slot that a datagram is for.
    static uint16_t SlotOf(std::span<const uint8_t> datagram);

    const uint16_t ownSlot, theirSlot;
    const SealKey pass; ///< shows a relay who somebody is, in the open

private:
    bool WasSeen(uint32_t number) const;

    static constexpr uint32_t Window = 2048;
    Seal out, in;
    uint32_t sent = 0, highest = 0;
    std::bitset<Window> seen;
};

} // namespace engine
