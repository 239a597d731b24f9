#include "SaveCrash.h"

#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

std::atomic<int> count = 0, deadline = 0;
std::atomic<long> room = -1;

template <class F> F Real(const char* name) { return reinterpret_cast<F>(dlsym(RTLD_NEXT, name)); }

void Operation() {
    if (++count == deadline) _exit(7);
}

bool OnDisk(int file) {
    struct stat facts;
    return fstat(file, &facts) == 0 && S_ISREG(facts.st_mode);
}

} // namespace

void savecrash::DieBefore(int operation) { count = 0, deadline = operation; }
void savecrash::FullAfter(long bytes) { room = bytes; }
int savecrash::Operations() { return count; }

extern "C" {

ssize_t write(int file, const void* bytes, size_t length) {
    static auto real = Real<ssize_t (*)(int, const void*, size_t)>("write");
    if (!OnDisk(file)) return real(file, bytes, length);
    Operation();
    if (room >= 0) {
        if (room == 0) return errno = ENOSPC, -1;
        length = length < size_t(room) ? length : size_t(room);
        room -= long(length);
    }
    return real(file, bytes, length);
}

int rename(const char* from, const char* to) noexcept {
    static auto real = Real<int (*)(const char*, const char*)>("rename");
    return Operation(), real(from, to);
}

int link(const char* from, const char* to) noexcept {
    static auto real = Real<int (*)(const char*, const char*)>("link");
    return Operation(), real(from, to);
}

int unlink(const char* path) noexcept {
    static auto real = Real<int (*)(const char*)>("unlink");
    return Operation(), real(path);
}

int fsync(int file) {
    static auto real = Real<int (*)(int)>("fsync");
    return Operation(), real(file);
}
}
