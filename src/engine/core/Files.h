#pragma once
#include "engine/core/Stream.h"
#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

/// A file operation failed, for example because the file is missing or in use, or the disk is full.
class FileError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// A file that can't be opened or read, perhaps only for a moment.
class UnreadableFile : public FileError {
public:
    UnreadableFile(std::string path, int error);
    std::string path;    ///< where the player finds the file
    bool needed = false; ///< whether the game can't go on without this file
};

/// What happens to an existing file when a new one of the same name is complete.
enum class Existing {
    Replace, ///< the new file replaces it
    BackUp,  ///< it is kept beside the new file, under its name + ".bak"
    Keep,    ///< it stays, and the new file is deleted
};

/// How much of a new file is safe from a power cut when `Commit` returns.
enum class Flush {
    FileAndName, ///< the whole file
    File,        ///< only its contents: the caller flushes the folder, once for many files, see `FolderLock`
};

/// Writes a new file under a temporary name that ends in ".tmp"; `Commit` gives it its real name. If the
/// computer stops at any moment, the older file or the complete new one survives, under its name or its
/// ".bak". Without `Commit` nothing changes.
class FileWriter final : public ByteSink {
public:
    /// Throws FileError if the file can't be created, or if another `FileWriter` is writing it. Other users
    /// of this computer can't read a `secret` file.
    explicit FileWriter(std::string path, bool secret = false);
    ~FileWriter() override;
    FileWriter(const FileWriter&) = delete;
    void Write(std::span<const uint8_t> bytes) override;
    void Commit(Existing existing = Existing::Replace, Flush flush = Flush::FileAndName);

private:
    std::string path, temporary;
    int file = -1;
};

class FileReader final : public ByteSource {
public:
    explicit FileReader(const std::string& path);
    ~FileReader() override;
    FileReader(const FileReader&) = delete;
    size_t Read(std::span<uint8_t> into) override;
    uint64_t Size() const;

private:
    std::string path;
    int file = -1;
};

/// Functions for whole files and folders. They throw FileError when the disk fails, unless their comment says
/// otherwise. Reading, and checking whether a file exists, is tried twice, so that a single failure does no
/// harm.
namespace files {

std::vector<uint8_t> Read(const std::string& path);
std::string ReadText(const std::string& path);
/// Writes the file completely or not at all, see `FileWriter`.
void Write(const std::string& path, std::span<const uint8_t> bytes, Existing existing = Existing::Replace);
/// For secret keys: other users of this computer can't read the file.
void WriteSecret(const std::string& path, std::span<const uint8_t> bytes);
void WriteText(const std::string& path, std::string_view text, Existing existing = Existing::Replace);

bool Exists(const std::string& path);   ///< a file or a folder
bool IsFolder(const std::string& path); ///< also false if the disk fails
/// Returns a file descriptor, or −1 if the file can't be opened.
int OpenToRead(const std::string& path);
/// The sorted names, without the folder's path. There are none if the folder is missing.
std::vector<std::string> ListFiles(const std::string& folder);
std::vector<std::string> ListFolders(const std::string& folder);

void CreateFolder(const std::string& path);                ///< also creates missing parent folders
void Move(const std::string& from, const std::string& to); ///< fails if `to` exists
/// Returns false if `to` exists or `from` doesn't.
bool CopyIfAbsent(const std::string& from, const std::string& to);
void Delete(const std::string& path); ///< a file, or a folder with its contents; it may be missing

} // namespace files
} // namespace engine
