#pragma once
#include <cstdint>
#include <string>
#include <utility>

namespace engine {

/// A folder that belongs to one user of it in one process, as long as the lock lives. It leaves no file
/// behind and ends with the process, however that ends.
class FolderLock {
public:
    /// Throws FileError when the folder can't be opened, or belongs to somebody else.
    explicit FolderLock(const std::string& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

    /// A path to the folder itself, wherever it is moved meanwhile; in a deleted one nothing can be written.
    std::string Path() const { return "/proc/self/fd/" + std::to_string(file); }
    /// Brings the names of all files in it to the disk.
    void Flush() const;

    /// Tells folders apart, whatever path leads to them.
    static std::pair<uint64_t, uint64_t> Identity(const std::string& folder);

private:
    std::string folder;
    int file = -1;
};

} // namespace engine
