#include "world/player/HeldContract.h"

#include <utility>

namespace {

struct Held {
    int slot;
    SignedContract contract;
};
std::optional<Held>& Get() {
    static std::optional<Held> held;
    return held;
}

} // namespace

void HeldContract::Hold(int slot, SignedContract contract) { Get() = {slot, std::move(contract)}; }
bool HeldContract::HeldFor(int slot) { return Get() && Get()->slot == slot; }

std::optional<SignedContract> HeldContract::Take(int slot) {
    if (!HeldFor(slot)) return {};
    return std::exchange(Get(), {})->contract;
}

void HeldContract::ResetState() { Get().reset(); }
