#include "engine/platform/DriverLocks.h"

#include <atomic>
#include <chrono>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <mutex>
#include <thread>

namespace engine {
namespace {

TEST(DriverLocks, AreDestroyedOnlyOnceTheyAreFree) {
    WaitForDriverLocks();
    // This is how the driver finds the function.
    auto destroy = reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_DEFAULT, "pthread_mutex_destroy"));
    std::mutex lock;
    std::atomic<bool> held = false, done = false;
    std::jthread holder([&] {
        std::lock_guard guard(lock);
        held = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        done = true;
    });
    while (!held) std::this_thread::yield();
    EXPECT_EQ(destroy(lock.native_handle()), 0);
    EXPECT_TRUE(done);
}

} // namespace
} // namespace engine
