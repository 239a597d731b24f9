#include "world/dust/masks/FadeBuffers.h"

#include <mutex>
#include <utility>

namespace {

constexpr size_t MostFree = 24;

struct Free {
    FadeBuffers::Buffer buffer;
    double fadeUntil;
};
struct Pool {
    std::mutex lock;
    std::vector<Free> free;
};
Pool& Shared() {
    static Pool pool;
    return pool;
}

} // namespace

FadeBuffers::Buffer FadeBuffers::Take(double now) {
    Pool& pool = Shared();
    std::unique_lock lock(pool.lock);
    if (pool.free.empty()) return std::make_unique<VaelCleanMask::FadePage>();
    Free last = std::move(pool.free.back());
    pool.free.pop_back();
    lock.unlock();
    if (last.fadeUntil >= now) last.buffer->fill(0);
    return std::move(last.buffer);
}

void FadeBuffers::Return(Buffer& buffer, double fadeUntil) {
    if (!buffer) return;
    Pool& pool = Shared();
    std::lock_guard guard(pool.lock);
    if (pool.free.size() < MostFree) pool.free.push_back({std::move(buffer), fadeUntil});
    buffer.reset();
}
