#include "engine/graphics/GraphicsObject.h"

#include <mutex>
#include <utility>

namespace engine {
namespace {

struct Slots {
    std::mutex lock;
    uint64_t lastNumber = 0;
    uint32_t count = 0;
    std::vector<uint32_t> free;
    std::vector<GraphicsObject::Ended> ended;
};

// Never destroyed, because graphics objects in static variables may be destroyed after it.
Slots& Get() {
    static auto* slots = new Slots;
    return *slots;
}

} // namespace

GraphicsObject::GraphicsObject(std::string name) : name(std::move(name)) {
    Slots& slots = Get();
    std::lock_guard guard(slots.lock);
    number = ++slots.lastNumber;
    if (slots.free.empty()) {
        slot = slots.count++;
    } else {
        slot = slots.free.back();
        slots.free.pop_back();
    }
}

GraphicsObject::~GraphicsObject() {
    Slots& slots = Get();
    std::lock_guard guard(slots.lock);
    slots.free.push_back(slot);
    slots.ended.push_back({slot, number});
}

std::vector<GraphicsObject::Ended> GraphicsObject::TakeEnded() {
    std::lock_guard guard(Get().lock);
    return std::exchange(Get().ended, {});
}

} // namespace engine
