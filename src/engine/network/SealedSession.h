#pragma once
#include "engine/core/Seal.h"

#include <bitset>
#include <vector>

namespace engine {

/// Encrypts and decrypts the datagrams between two computers, after a handshake. Each direction has its own
/// key. Datagrams are numbered, so that a repeated one is rejected.
class SealedSession {
public:
    static constexpr uint8_t Kind = 3; ///< the first byte of its datagrams
    static constexpr size_t Head = 8, Extra = Head + Seal::TagBytes;

    /// `secret` is the handshake's result, and `first` is true on the side that sent the hello. A slot is the
    /// number by which one side finds the session.
    SealedSession(const SealKey& secret, bool first, uint16_t ownSlot, uint16_t theirSlot);

    /// Encrypts `plain` into a datagram. `note` is one more byte, which others can read but not change.
    std::vector<uint8_t> Close(std::span<const uint8_t> plain, uint8_t note);
    struct Opened {
        std::vector<uint8_t> plain;
        uint8_t note;
        bool newest; ///< no datagram with a higher number came before
    };
    /// None if the datagram was changed, has arrived before or is very old.
    std::optional<Opened> Open(std::span<const uint8_t> datagram);
    /// Reads the receiver's slot from a datagram, which must have at least `Head` bytes.
    static uint16_t SlotOf(std::span<const uint8_t> datagram);

    const uint16_t ownSlot, theirSlot;
    const SealKey pass; ///< its beginning is sent to a relay, unencrypted, to prove who is sending

private:
    bool WasSeen(uint32_t number) const;

    static constexpr uint32_t Window = 2048;
    Seal out, in;
    uint32_t sent = 0, highest = 0;
    std::bitset<Window> seen;
};

} // namespace engine
