#pragma once
#include "engine/core/Files.h"

#include <string>

namespace engine {

class FolderInUse : public FileError {
public:
    using FileError::FileError;
};

/// Locks a folder, so that neither this program nor another can lock it again. The lock leaves no file
/// behind, and ends even if the program crashes.
class FolderLock {
public:
    /// Throws `FolderInUse` if the folder is already locked, and another FileError for any other failure.
    explicit FolderLock(const std::string& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

    /// A path that leads to this folder even after the folder was moved. If it was deleted, nothing can be
    /// written there.
    std::string Path() const { return "/proc/self/fd/" + std::to_string(file); }
    /// The name by which the folder was locked. By now, it may lead to another folder, or nowhere.
    const std::string& Name() const { return folder; }
    /// Locks the folder that has this name now; from then on, `Path` leads there. Throws `FolderInUse` if it
    /// is still the same folder, or if another game uses it.
    void Renew();
    /// Makes sure that the names of all files in the folder survive a power cut.
    void Flush() const;

private:
    std::string folder;
    int file = -1;
};

} // namespace engine
