#include "engine/network/SealedSession.h"

#include <cstring>

namespace engine {
namespace {

SealKey Direction(const SealKey& secret, bool fromFirst) {
    return DeriveKey(secret, {}, fromFirst ? "from the first" : "from the second");
}

} // namespace

SealedSession::SealedSession(const SealKey& secret, bool first, uint16_t ownSlot, uint16_t theirSlot)
    : ownSlot(ownSlot), theirSlot(theirSlot), pass(DeriveKey(secret, {}, "relay")),
      out(Direction(secret, first)), in(Direction(secret, !first)) {}

uint16_t SealedSession::SlotOf(std::span<const uint8_t> datagram) {
    return uint16_t(datagram[2] | datagram[3] << 8);
}

std::vector<uint8_t> SealedSession::Close(std::span<const uint8_t> plain, uint8_t note) {
    std::vector<uint8_t> datagram(Extra + plain.size());
    sent++;
    datagram[0] = Kind;
    datagram[1] = note;
    std::memcpy(&datagram[2], &theirSlot, 2);
    std::memcpy(&datagram[4], &sent, 4);
    out.Close(sent, {datagram.data(), Head}, plain, datagram.data() + Head);
    return datagram;
}

bool SealedSession::WasSeen(uint32_t number) const {
    if (number > highest) return false;
    return highest - number >= Window || seen[number % Window];
}

std::optional<SealedSession::Opened> SealedSession::Open(std::span<const uint8_t> datagram) {
    if (datagram.size() < Extra) return std::nullopt;
    uint32_t number;
    std::memcpy(&number, &datagram[4], 4);
    if (number == 0 || WasSeen(number)) return std::nullopt;
    Opened opened{std::vector<uint8_t>(datagram.size() - Extra), datagram[1], number > highest};
    if (!in.Open(number, datagram.first(Head), datagram.subspan(Head), opened.plain.data()))
        return std::nullopt;
    if (opened.newest) {
        if (number - highest >= Window)
            seen.reset();
        else
            while (++highest < number) seen.reset(highest % Window);
        highest = number;
    }
    seen.set(number % Window);
    return opened;
}

} // namespace engine
