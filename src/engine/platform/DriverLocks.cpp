#include "engine/platform/DriverLocks.h"

#include <atomic>
#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

namespace {
std::atomic<bool> waits = false;
}

void engine::WaitForDriverLocks() { waits = true; }

// Without a graphics card, Mesa's driver frees the lock of a finished list of draws as soon as the last
// thread has counted it as done. On a busy computer, that thread may release the lock only later, and then
// writes into memory that belongs to somebody else by now. The driver destroys the lock before it frees it,
// and calls this function for it in place of the system's, as all libraries do.
extern "C" int pthread_mutex_destroy(pthread_mutex_t* mutex) noexcept {
    static const auto destroy =
        reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    constexpr int Patience = 1000; // milliseconds, in case the lock is never released
    bool plain = mutex->__data.__kind == PTHREAD_MUTEX_DEFAULT; // as the driver's are
    bool own = mutex->__data.__owner == gettid();               // waiting for itself would be in vain
    for (int i = 0; waits && plain && !own && i < Patience; i++) {
        if (pthread_mutex_trylock(mutex) == 0) {
            pthread_mutex_unlock(mutex);
            break;
        }
        usleep(1000);
    }
    return destroy(mutex);
}
