#pragma once
#include "engine/core/Files.h"

#include <string>

namespace engine {

class FolderInUse : public FileError {
public:
    using FileError::FileError;
};

/// A folder that belongs to one user of it in one process, as long as the lock lives. It leaves no file
/// behind and ends with the process, however that ends.
class FolderLock {
public:
    /// Throws FileError when the folder can't be opened, `FolderInUse` when it belongs to somebody else.
    explicit FolderLock(const std::string& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

    /// A path to the folder itself, wherever it is moved meanwhile; in a deleted one nothing can be written.
    std::string Path() const { return "/proc/self/fd/" + std::to_string(file); }
    /// Brings the names of all files in it to the disk.
    void Flush() const;

private:
    std::string folder;
    int file = -1;
};

} // namespace engine
