#pragma once
#include "engine/core/Stream.h"
#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

/// The disk refused: a file is missing, in use or not allowed, or there is no room.
class FileError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// A file that is there, but can't be read: perhaps now, perhaps never again.
class UnreadableFile : public FileError {
public:
    UnreadableFile(std::string path, int error);
    std::string path;    ///< as the player finds it
    bool needed = false; ///< nothing can stand in for it
};

/// What becomes of a file that already has the name.
enum class Existing {
    Replace, ///< it is gone once the new one is complete
    BackUp,  ///< it stays beside the new one, under its name + ".bak"
    Keep,    ///< it stays, and the new one is dropped
};

/// What a new file waits for until it counts as written.
enum class Flush {
    FileAndName, ///< both outlive a power cut
    File,        ///< its bytes do; whoever writes several files flushes their folder once, see FolderLock
};

/// A new file that shows under its name only when it's complete: it grows under the name + ".tmp", and
/// `Commit` swaps it in. Whenever the machine stops, the name or its ".bak" holds a whole file. Without
/// `Commit` nothing changes.
class FileWriter final : public ByteSink {
public:
    /// Throws FileError, also while somebody else writes the same file.
    /// A secret one can be read by nobody else on this machine.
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

/// Whole files and folders. All throw FileError when the disk refuses, also when it can't tell whether a file
/// is there. Looking and reading are tried twice, so a single failure goes unnoticed.
namespace files {

std::vector<uint8_t> Read(const std::string& path);
std::string ReadText(const std::string& path);
/// Complete or not at all, as by FileWriter.
void Write(const std::string& path, std::span<const uint8_t> bytes, Existing existing = Existing::Replace);
/// For keys: only this user may read it.
void WriteSecret(const std::string& path, std::span<const uint8_t> bytes);
void WriteText(const std::string& path, std::string_view text, Existing existing = Existing::Replace);

bool Exists(const std::string& path);   ///< a file or a folder
bool IsFolder(const std::string& path); ///< false also when the disk can't tell
/// A descriptor; −1 when it can't be opened.
int OpenToRead(const std::string& path);
/// Names without the folder, sorted. A missing folder has none.
std::vector<std::string> ListFiles(const std::string& folder);
std::vector<std::string> ListFolders(const std::string& folder);

void CreateFolder(const std::string& path);                ///< with its parents; fine when it's there
void Move(const std::string& from, const std::string& to); ///< refused when `to` exists
/// False when `to` exists or `from` doesn't.
bool CopyIfAbsent(const std::string& from, const std::string& to);
void Delete(const std::string& path); ///< a file, or a folder with all it holds; fine when it's missing

} // namespace files
} // namespace engine
