#include "engine/core/FolderLock.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace engine {

static FileError Refused(const char* what, const std::string& folder) {
    return FileError(std::string("Can't ") + what + " " + folder + ": " + std::strerror(errno));
}

FolderLock::FolderLock(const std::string& folder)
    : folder(folder), file(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    if (file < 0) throw Refused("open", folder);
    if (flock(file, LOCK_EX | LOCK_NB) == 0) return;
    bool inUse = errno == EWOULDBLOCK;
    FileError refused = Refused("lock", folder);
    close(file);
    if (inUse) throw FolderInUse("Another game uses " + folder);
    throw refused;
}

FolderLock::~FolderLock() { close(file); }

void FolderLock::Renew() {
    FolderLock found(folder);
    if (dup3(found.file, file, O_CLOEXEC) < 0) throw Refused("open", folder); // both share the new lock
}

void FolderLock::Flush() const {
    // Some file systems can't flush folders, and report EINVAL.
    if (fsync(file) != 0 && errno != EINVAL) throw Refused("write", folder);
}

} // namespace engine
