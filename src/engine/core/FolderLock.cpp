#include "engine/core/FolderLock.h"
#include "engine/core/Files.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {

static FileError Refused(const char* what, const std::string& folder) {
    return FileError(std::string("Can't ") + what + " " + folder + ": " + std::strerror(errno));
}

FolderLock::FolderLock(const std::string& folder)
    : folder(folder), file(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    if (file < 0) throw Refused("open", folder);
    if (flock(file, LOCK_EX | LOCK_NB) == 0) return;
    FileError error =
        errno == EWOULDBLOCK ? FileError("Another game uses " + folder) : Refused("lock", folder);
    close(file);
    throw error;
}

FolderLock::~FolderLock() { close(file); }

void FolderLock::Flush() const {
    if (fsync(file) != 0) throw Refused("write", folder);
}

std::pair<uint64_t, uint64_t> FolderLock::Identity(const std::string& folder) {
    struct stat facts;
    if (stat(folder.c_str(), &facts) != 0) throw Refused("open", folder);
    return {facts.st_dev, facts.st_ino};
}

} // namespace engine
