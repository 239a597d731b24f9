#include "SaveCrash.h"

#include <array>
#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <dlfcn.h>
#include <fcntl.h>
#include <string_view>
#include <sys/stat.h>
#include <unistd.h>

namespace {

std::atomic<int> count = 0, deadline = 0;
std::atomic<long> room = -1;
std::atomic<int> flushes = 0; // flushes of folders up to the one that fails; 0 for none
std::atomic<bool> stalled = false;
std::atomic<int> looks = 0, firstRefused = 0, refusals = 0;
std::array<std::atomic<bool>, 4096> ofWorlds; // whether a descriptor belongs to a world's file

template <class F> F Real(const char* name) { return reinterpret_cast<F>(dlsym(RTLD_NEXT, name)); }

void Operation() {
    if (++count == deadline) _exit(7);
}

bool OnDisk(int file) {
    struct stat facts;
    return fstat(file, &facts) == 0 && S_ISREG(facts.st_mode);
}

/// Whether a path leads to a world's file: stores access these through the folder that they keep open.
bool OfWorld(const char* path) { return std::string_view(path).starts_with("/proc/self/fd/"); }

bool Refused() {
    int look = ++looks;
    if (look < firstRefused || look >= firstRefused + refusals) return false;
    errno = EIO;
    return true;
}

int Opened(const char* path, int file) {
    if (file >= 0 && file < int(ofWorlds.size())) ofWorlds[size_t(file)] = OfWorld(path);
    return file;
}

} // namespace

void savecrash::Stall(bool stalls) { stalled = stalls; }
void savecrash::Refuse(int look, int count) {
    looks = 0;
    firstRefused = look;
    refusals = count;
}
int savecrash::Looks() { return looks; }
void savecrash::DieBefore(int operation) {
    count = 0;
    deadline = operation;
}
void savecrash::FullAfter(long bytes) { room = bytes; }
void savecrash::RefuseFlush(int folder) { flushes = folder; }

extern "C" {

ssize_t write(int file, const void* bytes, size_t length) {
    static auto real = Real<ssize_t (*)(int, const void*, size_t)>("write");
    if (!OnDisk(file)) return real(file, bytes, length);
    Operation();
    while (stalled && file > 2) usleep(1000); // the test's own output doesn't wait
    if (room >= 0) {
        if (room == 0) {
            errno = ENOSPC;
            return -1;
        }
        length = length < size_t(room) ? length : size_t(room);
        room -= long(length);
    }
    return real(file, bytes, length);
}

ssize_t read(int file, void* into, size_t length) {
    static auto real = Real<ssize_t (*)(int, void*, size_t)>("read");
    if (file >= 0 && file < int(ofWorlds.size()) && ofWorlds[size_t(file)] && Refused()) return -1;
    return real(file, into, length);
}

int open(const char* path, int flags, ...) {
    static auto real = Real<int (*)(const char*, int, ...)>("open");
    va_list more;
    va_start(more, flags);
    unsigned mode = flags & O_CREAT ? va_arg(more, unsigned) : 0;
    va_end(more);
    return OfWorld(path) && Refused() ? -1 : Opened(path, real(path, flags, mode));
}

int stat(const char* path, struct stat* facts) noexcept {
    static auto real = Real<int (*)(const char*, struct stat*)>("stat");
    return OfWorld(path) && Refused() ? -1 : real(path, facts);
}

int rename(const char* from, const char* to) noexcept {
    static auto real = Real<int (*)(const char*, const char*)>("rename");
    Operation();
    return real(from, to);
}

int link(const char* from, const char* to) noexcept {
    static auto real = Real<int (*)(const char*, const char*)>("link");
    Operation();
    return real(from, to);
}

int unlink(const char* path) noexcept {
    static auto real = Real<int (*)(const char*)>("unlink");
    Operation();
    return real(path);
}

int fsync(int file) {
    static auto real = Real<int (*)(int)>("fsync");
    Operation();
    if (flushes > 0 && !OnDisk(file) && --flushes == 0) {
        errno = EIO;
        return -1;
    }
    return real(file);
}
}
